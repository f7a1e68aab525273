using Emberwatch.Engine;
using HVT;

namespace Emberwatch.ContentBuilder.Tests.Tables;

public class ReferenceTests
{
    public ReferenceTests() => GameContent.Load();

    [Fact]
    public void Rows_refer_only_to_existing_keys_texts_and_sprites()
    {
        using var errors = new ErrorCollector();
        var sink = Log.Sink;
        Log.Sink = (_, _, message) => errors.Require(false, message);
        try
        {
            Table.VerifyInfo();
        }
        finally
        {
            Log.Sink = sink;
        }
    }

    /// <summary>The other tests look up rows by key without checking that they exist.</summary>
    [Fact]
    public void Rows_refer_only_to_existing_rewards_templates_and_timelines()
    {
        using var errors = new ErrorCollector();
        foreach (var (row, error) in TableReferenceCheck.FindMissing())
            errors.Require(false, $"{row.GetType().Name}, row {row.RowNumber}: {error}");
    }
}
