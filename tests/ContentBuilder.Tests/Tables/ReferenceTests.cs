using Emberwatch.Engine;
using HVT;

namespace Emberwatch.ContentBuilder.Tests.Tables;

public class ReferenceTests
{
    public ReferenceTests() => GameContent.Load();

    [Fact]
    public void Rows_refer_only_to_existing_keys_texts_and_sprites()
    {
        using var faults = new ErrorCollector();
        var sink = Log.Sink;
        Log.Sink = (_, _, message) => faults.Require(false, message);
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
        using var faults = new ErrorCollector();
        foreach (var (row, fault) in TableReferenceCheck.FindMissing())
            faults.Require(false, $"{row.GetType().Name}, row {row.RowNumber}: {fault}");
    }
}
