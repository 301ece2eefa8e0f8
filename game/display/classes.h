#pragma once

void RegisterDisplay();  // what lies over the world, for templates and the server's calls
