// All 38 sheets by name.
#pragma once

void RegisterSheets();
