namespace HVT;

/// <summary>
/// The game's constants. Rows of the const table set the fields by name; a misspelled name has no effect. Rates are in 1/10000.
/// </summary>
public sealed class ConstInfo
{
    public int max_ingame_character_level;
    public int max_outgame_user_level;
    public int max_outgame_equip_level;
    public int max_ability_critical_chance; // upper limit of the critical chance; the next four fields limit other stats
    public int max_ability_critical_damage;
    public int max_ability_armor;
    public int max_ability_damage_reduction;
    public int max_ability_cooltime;
    public int max_skill_level;
    public int player_revive_health_ad; // in 1/10000 of max. HP
    public int player_revive_health_currency;
    public int player_revive_max;
    public int skill_reroll_cost_1; // gems; every re-roll after the tenth costs as much as the tenth
    public int skill_reroll_cost_2;
    public int skill_reroll_cost_3;
    public int skill_reroll_cost_4;
    public int skill_reroll_cost_5;
    public int skill_reroll_cost_6;
    public int skill_reroll_cost_7;
    public int skill_reroll_cost_8;
    public int skill_reroll_cost_9;
    public int skill_reroll_cost_10;
    public int gamemode_skill_reroll_cost_1; // gems, in stages with the full_skill rule
    public int gamemode_skill_reroll_cost_2;
    public int gamemode_skill_reroll_cost_3;
    public int gamemode_skill_reroll_cost_4;
    public int gamemode_skill_reroll_cost_5;
    public int gamemode_skill_reroll_cost_6;
    public int gamemode_skill_reroll_cost_7;
    public int gamemode_skill_reroll_cost_8;
    public int gamemode_skill_reroll_cost_9;
    public int gamemode_skill_reroll_cost_10;
    public int energy_max_posses;
    public int energy_charge_max; // amount of energy at which recharging stops
    public int energy_charge_time; // seconds until energy_charge_amount is added
    public int energy_charge_amount; // energy per energy_charge_time; must be 1, because the recharge timer relies on it
    public int patrol_min_second; // min. patrol time before the reward can be claimed
    public int patrol_max_second;
    public int patrol_boost_reward_time; // one boost grants the rewards of this many seconds of patrol
    public int player_revive_gem;
    public int player_revive_time; // seconds until the revive offer expires
    public int skill_only_weapon_count; // number of skill choices at the start of a run that only offer attack skills
    public int player_regen_tick; // seconds between HP regeneration ticks of inactive heroes
    public int player_tag_cooltime; // seconds until the heroes can be switched again
    public int cam_zoom_default; // half the visible height in world units
    public int cam_zoom_increment; // percent
    public int cam_zoom_time; // milliseconds
    public int game_speed_x1; // game speed in percent, like the next three fields; 100 = real time
    public int game_speed_x2;
    public int game_speed_x3;
    public int game_speed_x4;
    public int buff_reroll_cost_1;
    public int buff_reroll_cost_2;
    public int buff_reroll_cost_3;
    public int buff_reroll_cost_4;
    public int buff_reroll_cost_5;
    public int buff_reroll_cost_6;
    public int buff_reroll_cost_7;
    public int buff_reroll_cost_8;
    public int buff_reroll_cost_9;
    public int buff_reroll_cost_10;
    public int stage_box_kill_count; // number of kills until a chest spawns
    public int stage_box_range_min; // world units
    public int stage_box_range_max; // world units, exclusive
    public int default_skill_key; // weapon skill of a hero without a weapon
    public int change_nickname_cost; // gems
    public int relic_slot_size;
    public int relic_inv_size;
    public int monster_gen_radius = 1000; // hundredths of a world unit
    public int ailment_fire_default_duration = 3000; // milliseconds
    public int ailment_spark_default_duration = 3000;
    public int ailment_poison_default_duration = 3000;
    public int ailment_dark_default_duration = 3000;
    public int ailment_fire_dmg_rate = 1000; // in 1/10000 of the hit's damage
    public int ailment_spark_dmg_rate = 1000;
    public int ailment_poison_dmg_rate = 1000;
    public int ailment_dark_dmg_rate = 1000;
    public int skip_cost_time = 120; // seconds skipped per skip_cost_amount gems
    public int skip_cost_amount = 1;
    public int dps_change_anim_percent = 1000; // min. change, in 1/10000, that triggers the animation of the DPS display
    public int boss_raid_shop_item_count = 30; // number of products offered at a time
    public int expedition_wait_second = 1800; // seconds until an empty slot gets a new expedition
    public int initial_weapon = 80001; // weapon that new players have equipped
    public int combo_normal = 50; // combo counts at which the look of the combo display changes
    public int combo_fire = 100;
    public int combo_spark = 300;
    public int combo_maintain_time = 2500; // milliseconds from the last hit to the end of the combo
    public int lobby_icon_package_unlock_lv = 6; // required account level
    public int guide_move_show_second = 5; // seconds without input until the movement hint appears
    public string guide_skill_hot = "60001,60002,60003,60004,60005,60006,62001,62003"; // skills marked as recommended in the first two chapters; no spaces
    public string initial_equip_inventory = "80011,83001"; // inventory of new players
    public int ingame_potion_heal_rate = 3300; // in 1/10000 of max. HP
}
