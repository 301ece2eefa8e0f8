#pragma once

void RegisterHero();  // the hero's own pages, by name and by mode
