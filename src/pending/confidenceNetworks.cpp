/*
 * Answers null to every request for a confidence network, whatever the flag.
 */
#include "classify/ConfidenceNetworks.h"

Network* Nn_ConfidenceNetwork(bool) { return nullptr; }
