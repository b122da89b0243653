#pragma once

struct Network;

// The shape file's network that judges how sure a reading is; an own one serves single objects. Null: the file has
// none.
Network* Nn_ConfidenceNetwork(bool forSingleObjects);
