#pragma once

void RegisterEconomy();  // shops, draws and the exchange: what others find by name, and the slots that they leave here
