#pragma once

void RegisterItems();  // whatever templates, the server or other rooms find by name
