// Somebody who has played for long: whatever one can own, others around, and something to take or answer everywhere.
#pragma once
#include "tests/play/evening.h"

namespace M {

enum class Membership { STRANGER, MEMBER, MASTER };  // in a guild

void MakeVeteran(Evening&, Membership);                           // whoever plays there
void ComeHomeAsVeteran(Evening&, Membership);                     // to the display, from an empty device
void Grow(server::World&, server::Player&, int level, int gear);  // what hours of hunting bring

}
