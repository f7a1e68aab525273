Console.WriteLine("Emberwatch");
