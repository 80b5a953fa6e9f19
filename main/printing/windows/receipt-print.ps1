# Prints the picture of a receipt through the installed driver, at its real size. Many drivers of receipt printers shrink
# a page, drop a tall picture or feed a whole sheet: here the paper is chosen and the picture drawn in physical units.
param(
  [Parameter(Mandatory = $true)][string]$ImagePath,
  [string]$PrinterName = '',
  [double]$PaperWidthMm = 80,
  [double]$ContentWidthMm = 68,
  [double]$PageHeightMm = 120,
  [ValidateSet('left', 'center', 'right')][string]$Alignment = 'center',
  [ValidateSet('millimeter-banded', 'pixel-monochrome', 'epson-tm-t81')][string]$CompatibilityMode = 'millimeter-banded',
  [int]$Copies = 1
)
$ErrorActionPreference = 'Stop'
Add-Type -AssemblyName 'System.Drawing'

$inPixels = $CompatibilityMode -eq 'pixel-monochrome'
$contentMm = [Math]::Min($PaperWidthMm, [Math]::Max(30, $ContentWidthMm))
# As drivers count: hundredths of an inch.
$paperWidth = [Math]::Max(200, [int][Math]::Round($PaperWidthMm * 100 / 25.4))
$paperHeight = [Math]::Max(100, [int][Math]::Round($PageHeightMm * 100 / 25.4))
# Shared with what the driver calls back.
$job = @{ row = 0; pages = 0; bands = 0; bounds = ''; failure = '' }
$picture = $null
$document = $null

# Drivers paint what is transparent black, and some leave out grey.
function ReadPicture {
  $file = [System.Drawing.Image]::FromFile($ImagePath)
  try {
    $width = $file.Width
    $height = $file.Height
    if ($width -lt 1 -or $height -lt 1) { throw 'A imagem do cupom não possui dimensões válidas.' }
    $copy = New-Object System.Drawing.Bitmap $width, $height, ([System.Drawing.Imaging.PixelFormat]::Format24bppRgb)
    $graphics = [System.Drawing.Graphics]::FromImage($copy)
    $attributes = New-Object System.Drawing.Imaging.ImageAttributes
    try {
      $graphics.Clear([System.Drawing.Color]::White)
      $graphics.InterpolationMode = [System.Drawing.Drawing2D.InterpolationMode]::NearestNeighbor
      $graphics.PixelOffsetMode = [System.Drawing.Drawing2D.PixelOffsetMode]::Half
      if ($CompatibilityMode -ne 'millimeter-banded') { $attributes.SetThreshold([single]0.72) }
      $whole = New-Object System.Drawing.Rectangle 0, 0, $width, $height
      $graphics.DrawImage($file, $whole, 0, 0, $width, $height, [System.Drawing.GraphicsUnit]::Pixel, $attributes)
    } finally {
      $attributes.Dispose()
      $graphics.Dispose()
    }
    return $copy
  } finally {
    $file.Dispose()
  }
}

# The driver's own paper where it fits; a form of the roll's width where that is another; a roll cut to the receipt's
# length where the driver would feed without an end.
function ChoosePaper {
  $usual = $document.DefaultPageSettings.PaperSize
  $isRollWide = [Math]::Abs($usual.Width - $paperWidth) -le 45
  $tooLong = [Math]::Max($paperHeight + 80, [Math]::Round($paperHeight * 1.75))
  $isEndless = $usual.Height -gt 1500 -or ($isRollWide -and $usual.Height -gt $tooLong)
  if ($CompatibilityMode -eq 'epson-tm-t81' -or $isEndless) {
    $name = 'Quorvo cupom exato ' + [int]$PaperWidthMm + 'mm'
    $exact = New-Object System.Drawing.Printing.PaperSize $name, $paperWidth, $paperHeight
    $exact.RawKind = 256
    return @{ size = $exact; adjusted = $true; exact = $true }
  }
  if (-not $isRollWide -or $usual.Height -lt $paperHeight) {
    $forms = @($document.PrinterSettings.PaperSizes |
      Where-Object { $_.Width -gt 0 -and $_.Height -gt 0 -and [Math]::Abs($_.Width - $paperWidth) -le 24 } |
      Sort-Object @{ Expression = { [Math]::Abs($_.Width - $paperWidth) } }, @{ Expression = { $_.Height } })
    $form = $forms | Where-Object { $_.Height -ge $paperHeight } | Select-Object -First 1
    if (-not $form) { $form = $forms | Sort-Object -Property Height | Select-Object -Last 1 }
    if ($form) { return @{ size = $form; adjusted = $true; exact = $false } }
  }
  return @{ size = $usual; adjusted = $false; exact = $false }
}

# Where the driver lets anything be drawn, in the unit that the page is drawn in.
function AreaOf($sheet, [double]$acrossInch, [double]$downInch) {
  $clip = $sheet.Graphics.VisibleClipBounds
  if ($clip.Width -gt 1 -and $clip.Height -gt 1) { return $clip }
  $across = $acrossInch / 100
  $down = $downInch / 100
  foreach ($bounds in @($sheet.MarginBounds, $sheet.PageBounds)) {
    if ($bounds.Width -le 0 -or $bounds.Height -le 0) { continue }
    $corner = New-Object System.Drawing.PointF ($bounds.X * $across), ($bounds.Y * $down)
    $size = New-Object System.Drawing.SizeF ($bounds.Width * $across), ($bounds.Height * $down)
    return New-Object System.Drawing.RectangleF $corner, $size
  }
  throw 'O driver devolveu uma area de impressao vazia.'
}

function DrawPage($sheet) {
  $actual = $sheet.PageBounds.Height
  if ($paper.exact -and $actual -gt $paperHeight + [Math]::Max(30, [Math]::Round($paperHeight * 0.18))) {
    throw "O driver da impressora ignorou o comprimento exato do cupom ($actual/$paperHeight). Ajuste o tamanho do papel para 58 ou 80 mm nas Preferencias de Impressao do Windows."
  }
  $graphics = $sheet.Graphics
  if ($inPixels) {
    $graphics.PageUnit = [System.Drawing.GraphicsUnit]::Pixel
    $graphics.SmoothingMode = [System.Drawing.Drawing2D.SmoothingMode]::None
    $graphics.InterpolationMode = [System.Drawing.Drawing2D.InterpolationMode]::NearestNeighbor
    $graphics.PixelOffsetMode = [System.Drawing.Drawing2D.PixelOffsetMode]::Half
    $acrossInch = [double]$graphics.DpiX
    if ($acrossInch -lt 120 -or $acrossInch -gt 1200) { $acrossInch = 203.0 }
    $downInch = [double]$graphics.DpiY
    if ($downInch -lt 120 -or $downInch -gt 1200) { $downInch = $acrossInch }
    $bandRows = $picture.Height
  } else {
    $graphics.PageUnit = [System.Drawing.GraphicsUnit]::Millimeter
    $graphics.InterpolationMode = [System.Drawing.Drawing2D.InterpolationMode]::HighQualityBicubic
    $graphics.PixelOffsetMode = [System.Drawing.Drawing2D.PixelOffsetMode]::HighQuality
    $acrossInch = 25.4
    $downInch = 25.4
    # Some drivers print nothing of a tall picture.
    $bandRows = 512
  }
  $graphics.Clear([System.Drawing.Color]::White)

  $area = AreaOf $sheet $acrossInch $downInch
  $usable = [Math]::Min($PaperWidthMm * $acrossInch / 25.4, $area.Width)
  $width = [Math]::Min($contentMm * $acrossInch / 25.4, $usable)
  if ($width -le 1) { throw 'O driver devolveu largura insuficiente para o cupom.' }
  $scale = $width / $picture.Width * ($downInch / $acrossInch)
  $rows = [int][Math]::Min($picture.Height - $job.row, [Math]::Max(1, [Math]::Floor($area.Height / $scale)))
  $left = $area.X
  if ($Alignment -eq 'center') { $left += ($usable - $width) / 2 }
  if ($Alignment -eq 'right') { $left += $usable - $width }

  for ($done = 0; $done -lt $rows; $done += $bandRows) {
    $height = [Math]::Min($bandRows, $rows - $done)
    DrawBand $graphics ($job.row + $done) $height $left ($area.Y + $done * $scale) $width ($height * $scale)
    $job.bands++
  }

  $form = '{0:0.0}x{1:0.0}'
  if ($inPixels) { $form = '{0:0}x{1:0}px@{2:0}dpi' }
  $culture = [Globalization.CultureInfo]::InvariantCulture
  $job.bounds = [string]::Format($culture, $form, @($area.Width, $area.Height, $acrossInch))
  $job.row += $rows
  $job.pages++
  $sheet.HasMorePages = $job.row -lt $picture.Height
}

function DrawBand($graphics, [int]$firstRow, [int]$rows, [single]$left, [single]$top, [single]$width, [single]$height) {
  $cut = New-Object System.Drawing.Rectangle 0, $firstRow, $picture.Width, $rows
  $band = $picture.Clone($cut, $picture.PixelFormat)
  $attributes = New-Object System.Drawing.Imaging.ImageAttributes
  try {
    # Mirrored at its edges, a band leaves no pale line where the next one begins.
    $attributes.SetWrapMode([System.Drawing.Drawing2D.WrapMode]::TileFlipXY)
    $corners = [System.Drawing.PointF[]]@(
      (New-Object System.Drawing.PointF $left, $top),
      (New-Object System.Drawing.PointF ($left + $width), $top),
      (New-Object System.Drawing.PointF $left, ($top + $height))
    )
    $whole = New-Object System.Drawing.RectangleF 0, 0, $band.Width, $band.Height
    $graphics.DrawImage($band, $corners, $whole, [System.Drawing.GraphicsUnit]::Pixel, $attributes)
  } finally {
    $attributes.Dispose()
    $band.Dispose()
  }
}

try {
  $picture = ReadPicture
  $document = New-Object System.Drawing.Printing.PrintDocument
  $document.PrintController = New-Object System.Drawing.Printing.StandardPrintController
  if ($PrinterName) { $document.PrinterSettings.PrinterName = $PrinterName }
  if (-not $document.PrinterSettings.IsValid) { throw "A impressora do Windows não está disponível: $PrinterName" }
  $document.PrinterSettings.PrintRange = [System.Drawing.Printing.PrintRange]::AllPages
  $document.DocumentName = 'QuorvoOnline - Cupom ' + [DateTime]::Now.ToString('yyyyMMdd-HHmmss')

  $paper = ChoosePaper
  $document.OriginAtMargins = $false
  $document.DefaultPageSettings.PaperSize = $paper.size
  $document.DefaultPageSettings.Margins = New-Object System.Drawing.Printing.Margins 0, 0, 0, 0
  $document.DefaultPageSettings.Landscape = $false
  $document.DefaultPageSettings.Color = $false

  # A failure that left this block could be lost on its way through the driver: it cancels the job and is told afterwards.
  $document.add_PrintPage({
    param($source, $sheet)
    try {
      DrawPage $sheet
    } catch {
      $reason = $_.Exception
      while ($reason.InnerException) { $reason = $reason.InnerException }
      $job.failure = $reason.Message
      $sheet.HasMorePages = $false
      $sheet.Cancel = $true
    }
  })

  $copies = [Math]::Min(3, [Math]::Max(1, $Copies))
  $mostPages = 0
  for ($copy = 0; $copy -lt $copies; $copy++) {
    $job.row = 0
    $job.pages = 0
    $global:QuorvoPrintJobStarted = $true
    $document.Print()
    if ($job.failure) { throw $job.failure }
    $mostPages = [Math]::Max($mostPages, $job.pages)
  }
  if (-not $mostPages) { throw 'O driver não executou a página do cupom.' }

  ConvertTo-Json -Compress -InputObject @{
    ok = $true
    printerName = $document.PrinterSettings.PrinterName
    copies = $copies
    paperWidthMm = $PaperWidthMm
    pageHeightMm = $PageHeightMm
    nativeDriver = $true
    driverManagedPaper = $true
    driverPaper = $paper.size.PaperName
    driverPaperAdjusted = $paper.adjusted
    driverPaperExact = $paper.exact
    renderBounds = $job.bounds
    renderMode = $CompatibilityMode
    pagesRendered = $mostPages
    bandsRendered = $job.bands
  }
} finally {
  if ($document) { $document.Dispose() }
  if ($picture) { $picture.Dispose() }
}
