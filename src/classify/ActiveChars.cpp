#include "classify/ActiveChars.h"

ActiveChar activeChars[CharCode::Count];
