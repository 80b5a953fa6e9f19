# Writes the text in a picture to the output, line by line. A failure is one sentence and code 1.
param([string]$InputPath)
$ErrorActionPreference = 'Stop'
try {
  [Console]::OutputEncoding = New-Object System.Text.UTF8Encoding $false
  Add-Type -AssemblyName 'System.Runtime.WindowsRuntime'
  [void][Windows.Storage.StorageFile, Windows.Storage, ContentType = WindowsRuntime]
  [void][Windows.Storage.Streams.IRandomAccessStream, Windows.Storage.Streams, ContentType = WindowsRuntime]
  [void][Windows.Graphics.Imaging.BitmapDecoder, Windows.Graphics.Imaging, ContentType = WindowsRuntime]
  [void][Windows.Globalization.Language, Windows.Globalization, ContentType = WindowsRuntime]
  [void][Windows.Media.Ocr.OcrEngine, Windows.Media.Ocr, ContentType = WindowsRuntime]
  $withResult = [System.WindowsRuntimeSystemExtensions].GetMethods() | Where-Object {
    $_.Name -eq 'AsTask' -and $_.GetParameters().Count -eq 1 -and
    $_.GetParameters()[0].ParameterType.Name -eq 'IAsyncOperation`1'
  } | Select-Object -First 1
  function Wait($operation, $type) {
    $task = $withResult.MakeGenericMethod($type).Invoke($null, @($operation))
    [void]$task.Wait(-1)
    return $task.Result
  }

  $reader = [Windows.Media.Ocr.OcrEngine]::TryCreateFromLanguage((New-Object Windows.Globalization.Language 'pt-BR'))
  # Any language that Windows can read has the digits.
  if (-not $reader) { $reader = [Windows.Media.Ocr.OcrEngine]::TryCreateFromUserProfileLanguages() }
  if (-not $reader) { throw 'O Windows deste computador não tem um idioma instalado para ler textos em fotos.' }

  $file = Wait ([Windows.Storage.StorageFile]::GetFileFromPathAsync($InputPath)) ([Windows.Storage.StorageFile])
  $stream = Wait ($file.OpenAsync([Windows.Storage.FileAccessMode]::Read)) ([Windows.Storage.Streams.IRandomAccessStream])
  $picture = Wait ([Windows.Graphics.Imaging.BitmapDecoder]::CreateAsync($stream)) ([Windows.Graphics.Imaging.BitmapDecoder])
  $size = New-Object Windows.Graphics.Imaging.BitmapTransform
  $most = [Windows.Media.Ocr.OcrEngine]::MaxImageDimension
  $longer = [Math]::Max($picture.PixelWidth, $picture.PixelHeight)
  if ($longer -gt $most) {
    $size.ScaledWidth = [uint32][Math]::Max(1, [Math]::Floor($picture.PixelWidth * $most / $longer))
    $size.ScaledHeight = [uint32][Math]::Max(1, [Math]::Floor($picture.PixelHeight * $most / $longer))
    $size.InterpolationMode = [Windows.Graphics.Imaging.BitmapInterpolationMode]::Fant
  }
  # A phone writes beside the picture which way it was held.
  $bitmap = Wait ($picture.GetSoftwareBitmapAsync(
      [Windows.Graphics.Imaging.BitmapPixelFormat]::Bgra8,
      [Windows.Graphics.Imaging.BitmapAlphaMode]::Premultiplied,
      $size,
      [Windows.Graphics.Imaging.ExifOrientationMode]::RespectExifOrientation,
      [Windows.Graphics.Imaging.ColorManagementMode]::DoNotColorManage
    )) ([Windows.Graphics.Imaging.SoftwareBitmap])
  $found = Wait ($reader.RecognizeAsync($bitmap)) ([Windows.Media.Ocr.OcrResult])
  [Console]::Out.Write((@($found.Lines | ForEach-Object { $_.Text }) -join "`n"))
} catch {
  $reason = $_.Exception
  while ($reason.InnerException) { $reason = $reason.InnerException }
  [Console]::Error.Write($reason.Message)
  exit 1
}
