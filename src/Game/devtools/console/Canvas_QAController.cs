namespace Bramwick.QA;

/// <summary>UI of the developer console. Return opens the input line, Q opens the command buttons.</summary>
[RequireComponent(typeof(Canvas))]
public sealed class Canvas_QAController : Component
{
    private static Canvas_QAController? s_instance;

    public UI_QACommands commandUi = null!;
    public UI_QAButtons buttonsUi = null!;
    public UI_QASwitch buttonActiveButtonUi = null!;
    public Button btnLog = null!;
    public Text logText = null!;
    public Key Shortcut_OpenButtonsUi = Key.Q;
    public float updateRate = 4; // frame rate measurements per second

    private const float OutputDuration = 8; // unscaled seconds that the output stays visible

    private float _outputEndTime;
    private Coroutine? _frameRateCoroutine;
    private int frameCount;
    private float deltaTime;

    public static Canvas_QAController? Instance => s_instance.IsAlive() ? s_instance : null;

    /// <summary>Frames per second.</summary>
    public float fps { get; private set; }

    protected override void OnCreate()
    {
        if (Instance is not null)
        {
            Object.Destroy();
            return;
        }
        s_instance = this;
        buttonsUi.Object.SetActive(false);
        commandUi.Object.SetActive(false);
        logText.Object.SetActive(false);
        btnLog.AddClickHandler(OnClick_LogBtn);
    }

    protected override void OnEnable()
    {
        QAManager.onCmdChanged += OnCmdChanged;
        QAManager.TextWritten += ShowOutput;
    }

    protected override void OnDisable()
    {
        QAManager.onCmdChanged -= OnCmdChanged;
        QAManager.TextWritten -= ShowOutput;
    }

    protected override void OnUpdate()
    {
        MeasureFrameRate();
        if (_outputEndTime > 0 && Time.RealNow > _outputEndTime)
            SetLogVisible(false);
        HandleKeys(commandUi.Object.Active);
    }

    public void SetActiveCommandUI(bool active)
    {
        buttonsUi.Object.SetActive(false);
        commandUi.Object.SetActive(active);
    }

    public void SetActiveButtonsUI(bool active)
    {
        commandUi.Object.SetActive(false);
        buttonsUi.Object.SetActive(active);
        if (active)
            RefreshButtons();
    }

    public void ToggleButtonsUI() => SetActiveButtonsUI(!buttonsUi.Object.Active);

    public void OnClick_TogglePanelButton() => ToggleButtonsUI();

    /// <summary>Shows or hides the output panel. Until the next command, the panel displays the frame rate.</summary>
    public void OnClick_LogBtn()
    {
        SetLogVisible(!logText.Object.Active);
        if (logText.Object.Active)
            _frameRateCoroutine = StartCoroutine(GameManager.Instance.UpdateLogPeriodically());
    }

    public void SetLog(string text) => logText.Value = text;

    public void OnCmdChanged() => RefreshButtons();

    public void RefreshButtons()
    {
        buttonsUi.RemoveAllButtons();
        foreach (var command in QAManager.GetButtonCommandList())
            buttonsUi.CreateButton(command.Description, command.Invoke);
    }

    private void ShowOutput(string text)
    {
        SetLog(text);
        SetLogVisible(true);
        _outputEndTime = Time.RealNow + OutputDuration;
    }

    private void SetLogVisible(bool isVisible)
    {
        logText.Object.SetActive(isVisible);
        _outputEndTime = 0;
        StopCoroutine(_frameRateCoroutine);
    }

    private void MeasureFrameRate()
    {
        deltaTime += Time.RealDelta;
        frameCount++;
        if (deltaTime <= 1 / updateRate)
            return;
        fps = frameCount / deltaTime;
        (frameCount, deltaTime) = (0, 0);
    }

    /// <summary>Handles the console's shortcut keys, unless the player is typing in an input field of the game.</summary>
    private void HandleKeys(bool isInputLineOpen)
    {
        if ((isInputLineOpen || buttonsUi.Object.Active) && Input.WasKeyPressed(Key.Escape))
        {
            Keyboard.ShouldLeaveScene(); // called to close the console; the result is ignored, because the scene stays open
            return;
        }
        if (isInputLineOpen)
        {
            if (Input.WasKeyPressed(Key.Return))
                commandUi.ReadCommandText();
            else if (Input.WasKeyPressed(Key.P))
                commandUi.inputField.Focus();
            return;
        }
        if (Keyboard.IsTyping)
            return;
        if (Keyboard.WasPressed(Shortcut_OpenButtonsUi))
        {
            ToggleButtonsUI();
            return;
        }
        var openInputLine = Keyboard.WasPressed(Key.Return);
        foreach (var command in QAManager.GetKeyCommandList().ToList())
            if (Input.WasKeyPressed(command.KeyCode))
                command.Invoke();
        if (!openInputLine)
            return;
        SetActiveCommandUI(true);
        commandUi.inputField.Focus();
    }
}

/// <summary>The input line of the console. Pauses the game while it is open.</summary>
public sealed class UI_QACommands : Component
{
    public InputField inputField = null!;
    public Button buttonReadCommand = null!;

    private float? _prevGameSpeed;

    protected override void OnStart() => buttonReadCommand.AddClickHandler(OnClick_ReadCommandBtn);

    protected override void OnEnable()
    {
        inputField.Value = "";
        if (IngameManager.GetInstanceOrNull() is not null)
            return; // in battles, another component of the input line (IngamePauseView) pauses the game
        _prevGameSpeed = Time.Scale;
        Time.Scale = 0;
    }

    protected override void OnDisable()
    {
        if (_prevGameSpeed is { } speed)
            Time.Scale = speed;
        _prevGameSpeed = null;
    }

    public void OnClick_ReadCommandBtn() => ReadCommandText();

    /// <summary>
    /// Runs the typed command. Closes the input line first, because that restores the game speed, which the command may change.
    /// </summary>
    public void ReadCommandText()
    {
        var line = inputField.Value;
        Canvas_QAController.Instance?.SetActiveCommandUI(false);
        QAManager.RunStringCommand(line);
    }
}

/// <summary>The buttons of the console's commands.</summary>
public sealed class UI_QAButtons : Component
{
    public const string PLAYER_PREF_KEY_CLOSE_TOGGLE = "devTestCloseToggle";

    public DevTestButton buttonTemplate = null!;
    public SceneObject buttonParent = null!;
    public Toggle toggleClose = null!;

    private readonly List<DevTestButton> _allButtons = [];
    private bool closeOnBtnClick;

    protected override void OnCreate() => buttonTemplate.Object.SetActive(false);

    protected override void OnStart()
    {
        closeOnBtnClick = Preferences.GetInt(PLAYER_PREF_KEY_CLOSE_TOGGLE, 0) > 0;
        toggleClose.SetSilently(closeOnBtnClick);
        toggleClose.Changed += OnToggleValueChanged_Close;
    }

    public void CreateButton(string label, Action action)
    {
        var button = Template.Copy(buttonTemplate.Object, buttonParent).Get<DevTestButton>()!;
        button.button.AddClickHandler(OnClick_DevButton);
        button.button.AddClickHandler(action);
        button.textButton.Value = label;
        _allButtons.Add(button);
    }

    public void RemoveAllButtons()
    {
        foreach (var button in _allButtons)
        {
            button.Object.SetActive(false); // hide the button: it exists until the end of the frame, and would still take up space
            button.Object.Destroy();
        }
        _allButtons.Clear();
    }

    public void OnClick_DevButton()
    {
        if (closeOnBtnClick)
            Canvas_QAController.Instance?.SetActiveButtonsUI(false);
    }

    public void OnToggleValueChanged_Close(bool on)
    {
        closeOnBtnClick = on;
        Preferences.SetInt(PLAYER_PREF_KEY_CLOSE_TOGGLE, on ? 1 : 0);
    }
}

public sealed class DevTestButton : Component
{
    public Button button = null!;
    public Text textButton = null!;
}

/// <summary>An icon that opens the command buttons. It can be dragged.</summary>
public sealed class UI_QASwitch : Component, IPointerUp, IBeginDrag, IDrag
{
    public enum EState
    {
        Clickable = 0,
        Draggable = 1,
    }

    public EState state { get; private set; }

    public void SetState(EState to) => state = to;

    public void OnPointerUp(PointerEvent pointer)
    {
        if (state == EState.Clickable)
            Canvas_QAController.Instance?.ToggleButtonsUI();
        SetState(EState.Clickable);
    }

    public void OnBeginDrag(PointerEvent pointer) => SetState(EState.Draggable);

    public void OnDrag(PointerEvent pointer) => Object.Position = pointer.Position;
}
