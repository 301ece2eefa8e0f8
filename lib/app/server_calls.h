// What the server may call by name in the framework, class by class. The game has a list of its own.
#pragma once

namespace M {

void RegistServerCalls();

}
