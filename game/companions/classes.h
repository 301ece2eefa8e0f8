#pragma once

void RegisterCompanions();  // everything of this room that others find by name
