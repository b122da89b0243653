#pragma once

#include "host/HostPage.h"

// Makes two pixels of one, across or down or both, and smooths the steps of slanting edges.
hostara::BitImage doubled(const hostara::BitImage&, bool across, bool down);
