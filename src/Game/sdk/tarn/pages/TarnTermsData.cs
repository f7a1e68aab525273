/*
 * Keeps the consents as text in VeyDataCacheManager, where a missing key means that consent was
 * not given. The setters go through PutOrDelete, which removes the key for null, so a withdrawn
 * consent looks the same as one that was never given.
 */
namespace Vey.Engine.Tarn.Service;

public static partial class TarnTermsService
{
    /// <summary>The player's consents, as stored on this device.</summary>
    public static class Data
    {
        private const string AgreeDateKey = "tarn_terms_agree_date";
        private const string DaytimeAdConsentKey = "tarn_ad_day_agree";
        private const string NighttimeAdConsentKey = "tarn_ad_night_agree";

        /// <summary>Null until the player has accepted the terms.</summary>
        public static DateTime? AgreeDate
        {
            // The text holds whole seconds since the Unix epoch, so fractions of a second are
            // lost. "60" reads back as one minute after the epoch, in local time.
            get => VeyDataCacheManager.GetString(AgreeDateKey) is { Length: > 0 } text ? double.Parse(text).ToDateTime() : null;
            set => VeyDataCacheManager.PutOrDelete(AgreeDateKey, value?.ToUtcTotalSeconds().ToString());
        }

        public static bool AdvertiseDay
        {
            // Any text counts as consent, even "False", which is why the setter deletes the key
            // instead of storing false.
            get => !string.IsNullOrEmpty(VeyDataCacheManager.GetString(DaytimeAdConsentKey));
            set => VeyDataCacheManager.PutOrDelete(DaytimeAdConsentKey, value ? value.ToString() : null);
        }

        public static bool AdvertiseNight
        {
            get => !string.IsNullOrEmpty(VeyDataCacheManager.GetString(NighttimeAdConsentKey));
            set => VeyDataCacheManager.PutOrDelete(NighttimeAdConsentKey, value ? value.ToString() : null);
        }

        public static void Clear() => (AgreeDate, AdvertiseDay, AdvertiseNight) = (null, false, false);
    }
}
