#pragma once

void RegisterWorld();  // the classes of this room for templates, and its screens for screen modes
