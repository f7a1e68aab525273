/*
 * Demonstrates how to bind typed commands, keys and buttons to methods with zero, one or two
 * parameters, each of which just prints what it received.
 */
namespace Bramwick.QA;

/// <summary>An example for each type of command.</summary>
public sealed class QaFunctionsSample : QaFunctionsBase
{
    public override void RegisterCommands()
    {
        AddCommand(new StringCommand("/Sample1", "String Cmd 1", FunctionWithNoParam));
        // A command without parameters can still call a method that needs one: the lambda fixes
        // the value, so this prints "param: 11".
        AddCommand(new StringCommand("/Sample2", "String Cmd 2", static () => FunctionWithOneParam(11)));
        AddCommand(new StringCommand<int>("/Sample3", "String Cmd 3", FunctionWithOneParam));
        AddCommand(new StringCommand<int, int>("/Sample4", "String Cmd 4", FunctionWithTwoParam));
        AddCommand(new KeyCommand(Key.Digit1, "Key Cmd 1", FunctionWithNoParam));
        AddCommand(new KeyCommand(Key.Digit2, "Key Cmd 2", static () => FunctionWithOneParam(111)));
        // Here the command itself holds the argument, so no lambda is needed.
        AddCommand(new KeyCommand<int>(Key.Digit3, "Key Cmd 3", FunctionWithOneParam, 222));
        AddCommand(new ButtonCommand("btn Cmd 1", FunctionWithNoParam));
        AddCommand(new ButtonCommand("btn Cmd 2", static () => FunctionWithOneParam(999)));
    }

    public static void FunctionWithNoParam() => QAManager.Write("no param");

    public static void FunctionWithOneParam(int p1) => QAManager.Write("param: " + p1);

    public static void FunctionWithTwoParam(int p1, int p2) => QAManager.Write($"param: {p1}, {p2}");
}

/// <summary>Registers the sample commands in a scene. Currently unused.</summary>
public sealed class QaManager_SampleScene : Component
{
    protected override void OnCreate()
    {
        // The manager is initialized before any functions are registered with it. The functions
        // aren't kept across scene loads, so they go away with the sample scene.
        QAManager.Initialize();
        QAManager.RegisterQaFunctions<QaFunctionsSample>(dontDestroyOnLoad: false);
    }
}
