#pragma once

// Lets a chosen allocation of this test program fail, whoever makes it.

void failAllocation(int number);      // 1: the next one; 0: none
void failAllocationsFrom(int number); // and all later ones, until failAllocation is called
int allocationsSince();               // since the last call of failAllocation
