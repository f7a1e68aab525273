using System.Globalization;
using Emberwatch.Engine;

// Numbers in files and texts have a point on every machine.
CultureInfo.DefaultThreadCurrentCulture = CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
if (!Assets.Mount())
    return 1;
if (HVT.PictureCommand.Run(args) || HVT.FightCommand.Run(args) || HVT.CheckCommand.Run(args))
    return 0;
// While the window opens:
Renderer.LoadAhead("scene_title", "first");
Template.PrepareAll("UI/Intro").Forget();
HVT.LocalServices.Begin();
HVT.GameManager.LoadAhead();
HVT.IntroSceneManager.Register();
HVT.IngameScene.Register();
HVT.IngameUiController.Register();
WindowHost.Run("Emberwatch", static () => Scenes.Load(HVT.IntroSceneManager.SceneName), File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "icon.png")));
return 0;
