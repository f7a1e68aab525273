namespace HVT;

/// <summary>
/// The named constants of the game. The const table sets them by field name, so a misspelt row changes nothing.
/// Rates are ten-thousandths.
/// </summary>
public sealed class ConstInfo
{
    public int max_ingame_character_level;
    public int max_outgame_user_level;
    public int max_outgame_equip_level;
    public int max_ability_critical_chance; // upper bounds of the stats
    public int max_ability_critical_damage;
    public int max_ability_armor;
    public int max_ability_damage_reduction;
    public int max_ability_cooltime;
    public int max_skill_level;
    public int player_revive_health_ad; // of maximum HP
    public int player_revive_health_currency;
    public int player_revive_max;
    public int skill_reroll_cost_1; // gems; the last price holds for every later re-roll
    public int skill_reroll_cost_2;
    public int skill_reroll_cost_3;
    public int skill_reroll_cost_4;
    public int skill_reroll_cost_5;
    public int skill_reroll_cost_6;
    public int skill_reroll_cost_7;
    public int skill_reroll_cost_8;
    public int skill_reroll_cost_9;
    public int skill_reroll_cost_10;
    public int gamemode_skill_reroll_cost_1; // the same where the stage has the full_skill rule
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
    public int energy_charge_max; // energy recharges up to here
    public int energy_charge_time; // seconds
    public int energy_charge_amount;
    public int patrol_min_second; // before the reward can be collected
    public int patrol_max_second;
    public int patrol_boost_reward_time; // seconds of patrol that one boost grants
    public int player_revive_gem;
    public int player_revive_time; // seconds the offer stands
    public int skill_only_weapon_count; // until so many skills are taken, offers hold attack skills only
    public int player_regen_tick; // seconds, for heroes who wait
    public int player_tag_cooltime; // seconds
    public int cam_zoom_default; // world units
    public int cam_zoom_increment; // percent
    public int cam_zoom_time; // milliseconds
    public int game_speed_x1; // percent of real time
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
    public int stage_box_kill_count; // kills per box
    public int stage_box_range_min; // world units
    public int stage_box_range_max; // excluded
    public int default_skill_key; // weapon skill of a hero without a weapon
    public int change_nickname_cost; // gems
    public int relic_slot_size;
    public int relic_inv_size;
    public int monster_gen_radius = 1000; // hundredths of a unit
    public int ailment_fire_default_duration = 3000; // milliseconds
    public int ailment_spark_default_duration = 3000;
    public int ailment_poison_default_duration = 3000;
    public int ailment_dark_default_duration = 3000;
    public int ailment_fire_dmg_rate = 1000; // of the hit
    public int ailment_spark_dmg_rate = 1000;
    public int ailment_poison_dmg_rate = 1000;
    public int ailment_dark_dmg_rate = 1000;
    public int skip_cost_time = 120; // seconds that skip_cost_amount gems buy
    public int skip_cost_amount = 1;
    public int dps_change_anim_percent = 1000; // change that animates the damage display
    public int boss_raid_shop_item_count = 30; // products drawn
    public int expedition_wait_second = 1800; // before an emptied slot refills
    public int initial_weapon = 80001; // equipped by a new player
    public int combo_normal = 50; // combo counts at which the display changes
    public int combo_fire = 100;
    public int combo_spark = 300;
    public int combo_maintain_time = 2500; // milliseconds
    public int lobby_icon_package_unlock_lv = 6; // account level
    public int guide_move_show_second = 5; // without a touch
    public string guide_skill_hot = "60001,60002,60003,60004,60005,60006,62001,62003"; // skills recommended in the first two chapters; no spaces
    public string initial_equip_inventory = "80011,83001"; // carried by a new player
    public int ingame_potion_heal_rate = 3300; // of maximum HP
}
