// Everything of quests, missions, rewards and talks that others find by name.
#pragma once

void RegisterProgress();
