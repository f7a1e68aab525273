using System.Security.Cryptography;

namespace Emberwatch.Game.Tests.Core;

public class CipherTests
{
    [Fact]
    public void Tables_are_encrypted_with_the_content_key_and_a_zero_IV()
    {
        const string json = "{\"list\":[{\"name\":\"불씨\"}]}";
        using var aes = Aes.Create();
        aes.Key = "vubatrenolqimsefowyzcagtuhprilmo"u8.ToArray();
        var encrypted = Convert.ToBase64String(aes.EncryptCbc(System.Text.Encoding.UTF8.GetBytes(json), new byte[16]));
        Assert.Equal(json, AesEncryption.Decrypt(encrypted));
        Assert.Equal(encrypted, Convert.ToBase64String(AesEncryption.Encrypt(json)));
        Assert.Throws<FormatException>(() => AesEncryption.Decrypt("no base 64!"));
    }

    [Fact]
    public void Rijndael_with_256_bit_blocks_matches_its_published_test_vector()
    {
        var key = Convert.FromHexString("2b7e151628aed2a6abf7158809cf4f3c762e7160f38b4da56a784d9045190cfe");
        var block = Convert.FromHexString("3243f6a8885a308d313198a2e03707344a4093822299f31d0082efa98ec4e6c8");
        var plain = block.ToArray();
        var cipher = new RijndaelCipher(key, 8);
        cipher.Encrypt(block);
        Assert.Equal("A49406115DFB30A40418AAFA4869B7C6A886FF31602A7DD19C889DC64F7E4E7A", Convert.ToHexString(block));
        cipher.Decrypt(block);
        Assert.Equal(plain, block);
    }

    [Fact]
    public void Rijndael_with_128_bit_blocks_is_AES()
    {
        var (key, block) = (RandomNumberGenerator.GetBytes(32), RandomNumberGenerator.GetBytes(16));
        using var aes = Aes.Create();
        aes.Key = key;
        var expected = aes.EncryptEcb(block, PaddingMode.None);
        new RijndaelCipher(key, 4).Encrypt(block);
        Assert.Equal(expected, block);
    }

    [Theory]
    [InlineData("", "short")]
    [InlineData("exactly thirty-two bytes of text", "a key that is longer than thirty-two bytes")]
    [InlineData("여러 줄의 글이 여러 블록에 걸쳐 있습니다.", "")]
    public void Both_string_ciphers_decrypt_what_they_encrypted(string text, string key)
    {
        Assert.Equal(text, EncryptAES256.Decrypt256(EncryptAES256.Encrypt256(text, key), key));
        Assert.Equal(text, AppUtil.Decrypt(AppUtil.Encrypt(text, key), key));
        Assert.Equal(EncryptAES256.Encrypt256(text, key), EncryptAES256.Encrypt256(text, key[..Math.Min(32, key.Length)]));
    }

    [Fact]
    public void A_password_can_encrypt_single_strings_too()
    {
        var encryptor = new RijndaelEncryptor("secret");
        Assert.Equal("ember", encryptor.DecryptStringFromBytes(encryptor.EncryptStringToBytes("ember")));
        Assert.Equal("plainText", Assert.Throws<ArgumentNullException>(() => encryptor.EncryptStringToBytes("")).ParamName);
        Assert.Equal("cipherText", Assert.Throws<ArgumentNullException>(() => encryptor.DecryptStringFromBytes([])).ParamName);
    }
}
