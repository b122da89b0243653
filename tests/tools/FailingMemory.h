#pragma once

// Lets a chosen allocation of this test program fail, whoever makes it.

void failAllocation(int number); // 1: the next one; 0: none
int allocationsSince();          // since the last call of failAllocation
