using System.Buffers;

namespace HVT;

public sealed partial class PlayerOutgamePlayer
{
    public const int CHANGE_NICKNAME_COST_KEY = CurrencyKey.Gem;

    private const int MaxNameLength = 15;

    private static readonly SearchValues<char> s_forbiddenCharacters = SearchValues.Create("~!@#$%^&*()=+|\\/:;?\"<>'");

    public long GetChangeNickNameCost() => Table.Const.change_nickname_cost;

    public Task<bool> SendRequest_ChangeNickName(string? name)
    {
        var error = !Player.Currency.HasCurrency(CHANGE_NICKNAME_COST_KEY, GetChangeNickNameCost()) ? EPlayerError._ShortCurrency
            : string.IsNullOrEmpty(name) ? EPlayerError.Nickname_Short
            : name.Length > MaxNameLength ? EPlayerError.Nickname_Long
            : name == NickName ? EPlayerError.Nickname_Same
            : CheckingSpecialText(name) ? EPlayerError.Nickname_SpecialText
            : IsBadWord(name) ? EPlayerError.Nickname_BadWord
            : EPlayerError.None;
        if (error == EPlayerError.None)
            return ChangeNickName(name!);
        Player.HandleError(error);
        return Task.FromResult(false);
    }

    /// <summary>Whether the text contains a character that is not allowed in nicknames.</summary>
    public static bool CheckingSpecialText(string text) => text.AsSpan().ContainsAny(s_forbiddenCharacters);

    /// <summary>Whether the name contains a forbidden word. Ignores whitespace.</summary>
    public static bool IsBadWord(string name)
    {
        var nameWithoutSpaces = string.Concat(name.Where(static character => !char.IsWhiteSpace(character)));
        return (ResourceManager.LoadAsset<string>("badWords") ?? "").Split(',', ' ', '\n').Any(word => word.Length > 0 && nameWithoutSpaces.Contains(word, StringComparison.Ordinal));
    }

    private async Task<bool> ChangeNickName(string name)
    {
        Player.Currency.TryConsume(CHANGE_NICKNAME_COST_KEY, GetChangeNickNameCost());
        SavedData.nickname = name;
        await Player.DbContext.SaveChanges(false);
        UiEvents.Raise(UiEvent.ChangeNickName);
        return true;
    }
}
