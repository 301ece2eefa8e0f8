#pragma once

void RegisterGamePresentation();  // what timelines and templates name; once is enough
