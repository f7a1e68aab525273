/*
 * Gives game code one object for reading and changing the player's consent, with no state of its
 * own. The simple members read or write TarnTermsService.Data, and the asynchronous ones forward
 * to TarnTermsService. CheckPublisherPolicyAsync shows the terms only while no acceptance date is
 * stored, so setting Agree decides whether that page appears.
 */
using Vey.Engine.Tarn.Service;

namespace Vey.Engine.Tarn;

/// <summary>The player's consent to terms and advertising messages, and the pages with the terms.</summary>
public sealed class TarnTerms
{
    public bool Agree
    {
        get => TarnTermsService.Data.AgreeDate is not null;
        // Accepting again replaces the stored date with the current time. Withdrawing deletes only
        // the date and leaves both advertising consents as they were.
        set => TarnTermsService.Data.AgreeDate = value ? DateTime.Now : null;
    }

    public bool IsAdvertiseDayAgree() => TarnTermsService.Data.AdvertiseDay;

    public bool IsAdvertiseNightAgree() => TarnTermsService.Data.AdvertiseNight;

    public Task<bool> SetAdvertisePolicyAsync(bool adTermsAgree, bool nightTermsAgree) => TarnTermsService.SetAdvertisePolicyAsync(adTermsAgree, nightTermsAgree);

    public Task<TarnTermsAgreeResult> CheckPublisherPolicyAsync(string? countryIso) => TarnTermsService.CheckPublisherPolicyAsync(countryIso);

    public Task OpenTermsAndPolicyAsync(string? countryIso, string? anchor)
    {
        // OpenPolicyAsync copies these entries with Add, which throws on a duplicate key, so none
        // may be named app_id, nation_cd or platform_cd.
        var extra = new OrderedDictionary<string, string> { ["popup"] = "N" };
        if (!string.IsNullOrEmpty(anchor))
            extra["anchor"] = anchor;
        return TarnTermsService.OpenPolicyAsync("/api/mobile/global/terms", countryIso, extra);
    }

    public Task OpenPrivacyPolicyAsync(string? countryIso) => TarnTermsService.OpenPolicyAsync("/api/mobile/global/privacy", countryIso, null);

    public Task OpenPersonalPolicyAsync(string? countryIso) => TarnTermsService.OpenPolicyAsync("/api/mobile/global/personal", countryIso, null);
}

/// <summary>Consent to advertising messages by day and by night.</summary>
public sealed class TarnTermsAgreeResult : VeyBaseResult
{
    public bool AdvertiseDay { get; init; }

    public bool AdvertiseNight { get; init; }
}
