#pragma once

namespace M {

void RegisterScreens();  // the classes of this folder, for templates; once is enough

}
