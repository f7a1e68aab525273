namespace HVT;

/// <summary>A table row with a key.</summary>
public interface ITableInfo<out T>
{
    T Key { get; }
}

public enum ENumberCompare
{
    Greater = 0,
    Lower = 1,
    Equal = 2,
    GreaterOrEqual = 3,
    LowerOrEqual = 4,
}

/// <summary>Base class of all table rows.</summary>
public abstract class TableInfo
{
    /// <summary>Whether a row has failed a check since the last call of <see cref="Table.VerifyInfo"/>.</summary>
    public static bool HasError { get; set; }

    /// <summary>1-based row number in the file.</summary>
    public int RowNumber { get; internal set; }

    /// <summary>Checks the row's values. Errors are logged and set <see cref="HasError"/>.</summary>
    public virtual void CheckDataValidate() { }
}

/// <summary>
/// A table row with a key. Unless a field says otherwise, texts are localization keys, sprites are "atlas.name", rates are in
/// 1/10000, times in milliseconds, distances and speeds in hundredths of a world unit.
/// </summary>
public abstract class TableInfo<T> : TableInfo, ITableInfo<T> where T : notnull
{
    public const string ERROR_MSG_FORMAT = "[{0}. key:{1}. pName:{2}. pValue:{3}] {4}";
    public const string ERROR_MSG_STRING_EMPTY = "String값이 비어있습니다.";
    public const string ERROR_MSG_NUMBER_GREATER = "값이 {0}보다 커야 합니다.";
    public const string ERROR_MSG_NUMBER_LOWER = "값이 {0}보다 작아야 합니다.";
    public const string ERROR_MSG_NUMBER_EQUAL = "값이 {0}이어야 합니다.";
    public const string ERROR_MSG_NUMBER_GREATER_OR_EQUAL = "값이 {0}보다 크거나 같아야 합니다.";
    public const string ERROR_MSG_NUMBER_LOWER_OR_EQUAL = "값이 {0}보다 작거나 같아야 합니다.";
    public const string ERROR_MSG_NUMBER_BETWEEN = "값이 {0}과 {1} 사이여야 합니다.";
    public const string ERROR_MSG_NUMBER = "값이 정수여야 합니다. value:{0}";
    public const string ERROR_MSG_RESOURCE_NOT_EXIST = "리소스가 존재하지 않습니다.";
    public const string ERROR_MSG_RESOURCE_NOT_EXIST_ATLAS_SPRITE = "아틀라스에 Sprite가 존재하지 않습니다.";
    public const string ERROR_MSG_WRONG_KEY = "key가 해당하는 데이터가 존재하지 않습니다.";
    public const string ERROR_MSG_NOT_ENUM = "enum타입이 아닙니다.";
    private const string ERROR_MSG_NO_TEXT = "Localized string not exist.";

    public abstract T Key { get; }

    protected void CheckKeyExist(bool exist, string pName, int pValue) =>
        Assert(exist, GetLogText(pName, pValue, ERROR_MSG_WRONG_KEY));

    protected void CheckKeyExist(bool exist, string pName, string pValue) =>
        Assert(exist, GetLogText(pName, pValue, ERROR_MSG_WRONG_KEY));

    /// <summary>Checks that the table has a row with this key. 0 is valid and means that there is no reference.</summary>
    protected void CheckOptionalKey<TRow>(Dictionary<int, TRow> table, string pName, int key)
    {
        if (key > 0)
            CheckKeyExist(table.ContainsKey(key), pName, key);
    }

    protected void CheckNumberCompare(string pName, int pValue, int compareValue, ENumberCompare compare)
    {
        var (passed, message) = compare switch
        {
            ENumberCompare.Greater => (pValue > compareValue, ERROR_MSG_NUMBER_GREATER),
            ENumberCompare.Lower => (pValue < compareValue, ERROR_MSG_NUMBER_LOWER),
            ENumberCompare.Equal => (pValue == compareValue, ERROR_MSG_NUMBER_EQUAL),
            ENumberCompare.GreaterOrEqual => (pValue >= compareValue, ERROR_MSG_NUMBER_GREATER_OR_EQUAL),
            ENumberCompare.LowerOrEqual => (pValue <= compareValue, ERROR_MSG_NUMBER_LOWER_OR_EQUAL),
            _ => (true, ""),
        };
        if (!passed)
            Assert(false, GetLogText(pName, pValue, string.Format(message, compareValue)));
    }

    protected void CheckNumberPositive(string pName, int pValue) => CheckNumberCompare(pName, pValue, 0, ENumberCompare.Greater);

    protected void CheckNumberPositiveOrZero(string pName, int pValue) => CheckNumberCompare(pName, pValue, 0, ENumberCompare.GreaterOrEqual);

    /// <summary>Both bounds are inclusive.</summary>
    protected void CheckNumberBetween(string pName, int pValue, int a, int b) =>
        Assert(a <= pValue && pValue <= b, GetLogText(pName, pValue, string.Format(ERROR_MSG_NUMBER_BETWEEN, a, b)));

    protected void CheckNumber(string pName, string pValue) =>
        Assert(int.TryParse(pValue, out _), GetLogText(pName, pValue, string.Format(ERROR_MSG_NUMBER, pValue)));

    protected void CheckNull(string pName, string? pValue) =>
        Assert(!string.IsNullOrWhiteSpace(pValue), GetLogText(pName, pValue, ERROR_MSG_STRING_EMPTY));

    protected void CheckTranslation(string pName, string? pValue) => CheckNull(pName, pValue);

    /// <summary>Checks that the value is a comma-separated list of integers and not empty.</summary>
    protected void CheckIntArray(string pName, string? pValue)
    {
        CheckNull(pName, pValue);
        if (pValue is null)
            return;
        foreach (var piece in pValue.Split(','))
            CheckNumber(pName, piece);
    }

    protected void CheckResourceExist(EResourceKind kind, string pName, string pValue) =>
        Assert(TableResources.Exists(kind, pValue), GetLogText(pName, pValue, ERROR_MSG_RESOURCE_NOT_EXIST));

    public void CheckAtlasSpriteExist(string pAtlasName, string pName, string pValue)
    {
        CheckResourceExist(EResourceKind.Atlas, pName, pAtlasName);
        Assert(Assets.HasSprite($"{pAtlasName}.{pValue}"), GetLogText(pName, pValue, ERROR_MSG_RESOURCE_NOT_EXIST_ATLAS_SPRITE));
    }

    /// <summary>Checks that the sprite exists. Its name has the form "atlas.name".</summary>
    protected void CheckSpriteExist(string pName, string pValue) =>
        Assert(Assets.HasSprite(pValue), GetLogText(pName, pValue, ERROR_MSG_RESOURCE_NOT_EXIST));

    /// <summary>Checks that the localization key exists. An empty key is valid.</summary>
    protected void CheckLocalizedStringExist(string pName, string? pValue) =>
        Assert(string.IsNullOrEmpty(pValue) || LocalizationManager.controller.IsLocalizedStringExist(pValue),
            GetLogText(pName, pValue, ERROR_MSG_NO_TEXT));

    /// <summary>Checks that the value is an enum member, by its case-sensitive name or by its number.</summary>
    protected void CheckEnum<TEnum>(string pName, string pValue) where TEnum : struct, Enum =>
        Assert(Enum.TryParse<TEnum>(pValue, out _), GetLogText(pName, pValue, ERROR_MSG_NOT_ENUM));

    protected string GetLogText(string paramName, object? paramValue, string msg) =>
        string.Format(ERROR_MSG_FORMAT, GetType().FullName, Key, paramName, paramValue, msg);

    protected static void Assert(bool condition, string msg)
    {
        if (condition)
            return;
        HasError = true;
        Log.Error("Table", msg);
    }
}
