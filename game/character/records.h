#pragma once

void RegisterCharacterRecords();  // what the server says about who stands, walks, acts, dies and rises
