# Prints a PDF file on a Windows printer. Everything comes in environment variables; a failure is one sentence and code 1.
$ErrorActionPreference = 'Stop'
try {
  Add-Type -AssemblyName 'System.Drawing', 'System.Windows.Forms', 'System.Runtime.WindowsRuntime'
  [void][Windows.Storage.StorageFile, Windows.Storage, ContentType = WindowsRuntime]
  [void][Windows.Data.Pdf.PdfDocument, Windows.Data.Pdf, ContentType = WindowsRuntime]
  [void][Windows.Storage.Streams.InMemoryRandomAccessStream, Windows.Storage.Streams, ContentType = WindowsRuntime]
  $tasks = [System.WindowsRuntimeSystemExtensions].GetMethods() | Where-Object { $_.Name -eq 'AsTask' -and $_.GetParameters().Count -eq 1 }
  $withResult = $tasks | Where-Object { $_.GetParameters()[0].ParameterType.Name -eq 'IAsyncOperation`1' } | Select-Object -First 1
  $without = $tasks | Where-Object { $_.GetParameters()[0].ParameterType.Name -eq 'IAsyncAction' } | Select-Object -First 1
  function Wait($operation, $type) {
    if ($type) { $task = $withResult.MakeGenericMethod($type).Invoke($null, @($operation)) } else { $task = $without.Invoke($null, @($operation)) }
    [void]$task.Wait(-1)
    if ($type) { return $task.Result }
  }

  $document = New-Object System.Drawing.Printing.PrintDocument
  $document.DocumentName = 'QuorvoOnline'
  $document.PrintController = New-Object System.Drawing.Printing.StandardPrintController
  if ($env:QUORVO_PRINTER) { $document.PrinterSettings.PrinterName = $env:QUORVO_PRINTER }
  if (-not $document.PrinterSettings.IsValid) { throw 'Nenhuma impressora encontrada.' }
  $document.PrinterSettings.Copies = [int16]$env:QUORVO_COPIES
  $document.PrinterSettings.Collate = $true
  $document.DefaultPageSettings.Landscape = $env:QUORVO_LANDSCAPE -eq '1'
  $document.DefaultPageSettings.Margins = New-Object System.Drawing.Printing.Margins 0, 0, 0, 0
  if ($env:QUORVO_WIDTH) {
    $culture = [Globalization.CultureInfo]::InvariantCulture
    $width = [int]([double]::Parse($env:QUORVO_WIDTH, $culture) * 100)
    $height = [int]([double]::Parse($env:QUORVO_HEIGHT, $culture) * 100)
    # A paper that the driver knows is asked for by its own name; a roll cut to length is not known to any.
    $paper = @($document.PrinterSettings.PaperSizes) |
      Where-Object { [Math]::Abs($_.Width - $width) -le 3 -and [Math]::Abs($_.Height - $height) -le 3 } | Select-Object -First 1
    if (-not $paper) { $paper = New-Object System.Drawing.Printing.PaperSize 'QuorvoOnline', $width, $height }
    $document.DefaultPageSettings.PaperSize = $paper
  }
  if ($env:QUORVO_SILENT -ne '1') {
    $dialog = New-Object System.Windows.Forms.PrintDialog
    $dialog.Document = $document
    $dialog.UseEXDialog = $true
    if ($dialog.ShowDialog() -ne 'OK') { throw 'Impressão cancelada.' }
  }

  $file = Wait ([Windows.Storage.StorageFile]::GetFileFromPathAsync($env:QUORVO_FILE)) ([Windows.Storage.StorageFile])
  $pdf = Wait ([Windows.Data.Pdf.PdfDocument]::LoadFromFileAsync($file)) ([Windows.Data.Pdf.PdfDocument])
  $script:number = 0
  $document.Add_PrintPage({
    param($source, $sheet)
    $page = $pdf.GetPage($script:number)
    $options = New-Object Windows.Data.Pdf.PdfPageRenderOptions
    # The page's size counts 96 to the inch.
    $options.DestinationWidth = [uint32][Math]::Min(6000, $page.Size.Width / 96 * [Math]::Min(300, [Math]::Max(200, $sheet.Graphics.DpiX)))
    $picture = New-Object Windows.Storage.Streams.InMemoryRandomAccessStream
    Wait ($page.RenderToStreamAsync($picture, $options))
    $image = [System.Drawing.Image]::FromStream([System.IO.WindowsRuntimeStreamExtensions]::AsStreamForRead($picture))
    $settings = $sheet.PageSettings
    $width = $page.Size.Width / 96 * 100
    $height = $page.Size.Height / 96 * 100
    $sheet.Graphics.DrawImage($image, [single](-$settings.HardMarginX), [single](-$settings.HardMarginY), [single]$width, [single]$height)
    $image.Dispose()
    $picture.Dispose()
    $script:number++
    $sheet.HasMorePages = $script:number -lt $pdf.PageCount
  })
  $document.Print()
} catch {
  $reason = $_.Exception
  while ($reason.InnerException) { $reason = $reason.InnerException }
  [Console]::OutputEncoding = New-Object System.Text.UTF8Encoding $false
  [Console]::Error.Write($reason.Message)
  exit 1
}
