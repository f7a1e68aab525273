namespace USM;

/// <summary>Whether an object is active in a state.</summary>
public sealed class GameObjectActivation
{
    public SceneObject? GameObject;
    public bool IsActive;

    public GameObjectActivation() { }

    public GameObjectActivation(SceneObject go, bool isActive) => (GameObject, IsActive) = (go, isActive);
}

public sealed class UiState
{
    [TemplateName("name")]
    public string _stateName = "";
    public List<GameObjectActivation> GoActivations = [];

    public string StateName => _stateName;

    /// <summary>Lets templates simply list the objects that are active in this state.</summary>
    public List<SceneObject> Show { set => GoActivations.AddRange(value.Select(static it => new GameObjectActivation(it, true))); }

    public bool IsActive(SceneObject go) => GoActivations.Find(it => it.GameObject == go)?.IsActive ?? false;

    public void SetActive(SceneObject go, bool active)
    {
        if (GoActivations.Find(it => it.GameObject == go) is { } activation)
            activation.IsActive = active;
        else
            GoActivations.Add(new GameObjectActivation(go, active));
    }
}

public sealed class UiStateMachine
{
    public List<UiState> states = [];

    /// <summary>All objects that the states control. Objects that a state doesn't list are deactivated in that state.</summary>
    public List<SceneObject> activeTargets = [];

    public void AddState(UiState state) => states.Add(state);

    public void RemoveState(UiState state) => states.Remove(state);

    public void AddTarget(SceneObject target) => activeTargets.Add(target);

    public void RemoveTarget(SceneObject target) => activeTargets.Remove(target);
}

/// <summary>Switches a widget between named states, in which different objects are active.</summary>
public sealed class UiStateMachineBehaviour : Component
{
    public UiStateMachine usm = new();

    public UiState? CurrentState { get; private set; }

    public string CurrentStateName => CurrentState?.StateName ?? "";

    public void Play(string stateName)
    {
        if (usm.states.Find(it => it.StateName == stateName) is { } state)
            Play(state);
        else
            Log.Warning("UiStateMachine", $"There does not exist a state with name: '{stateName}'");
    }

    public void Play(UiState state)
    {
        CurrentState = state;
        foreach (var target in usm.activeTargets)
            target.SetActive(state.IsActive(target));
    }
}
