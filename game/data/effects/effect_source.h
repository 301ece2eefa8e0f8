// What effects on a character's stats are named after: who gives them. Equipment has its slots' names.
#pragma once

struct EffectSources {
  static constexpr const char *SYSTEM_SOURCE = "SYSTEM", *MINO_SOURCE = "MINO", *MINO_SKILL_SOURCE = "MS_",
                              *MINO_STAT = "MINO_STAT", *STAT_SOURCE = "STAT", *EFFECT_SOURCE = "EFFECT",
                              *CORE_SOURCE = "CORE", *CHARM_SOURCE = "CHARM", *AVATAR = "AVATAR",
                              *AVATAR_LINK = "AVATAR_LINK", *AVATAR_WEAPON = "AVATAR_WEAPON", *PET = "PET",
                              *ARTIFACT = "ARTIFACT", *COLLECT = "COLLECT", *GUILD_LEVEL_SOURCE = "GUILD_LEVEL",
                              *GUILD_STORY_SOURCE = "GUILD_STORY", *MONSTER_SOURCE = "MONSTER",
                              *STATE_SOURCE = "STATE_";
};
