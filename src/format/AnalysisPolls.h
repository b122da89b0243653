#pragma once

// Polls the host. Once it was told 100 times, the phase counts as complete and it is left alone.
void pollInAnalysis();
void restartPolls();
