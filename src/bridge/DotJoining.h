#pragma once

// Joins the dots of the engine's page to strokes, where printers with needles made its letters of them. The distance is
// that from one dot to the next. False when the engine refuses it.
bool joinDots(int distance);
