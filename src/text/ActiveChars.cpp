#include "text/ActiveChars.h"

ActiveChar activeChars[CharCode::Count];
int activations = 0;
