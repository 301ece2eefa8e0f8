#pragma once

namespace M {

void RegisterPresentation();  // the classes of this folder, for templates; once is enough

}
