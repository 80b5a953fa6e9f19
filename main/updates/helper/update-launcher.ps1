# Windows ends what a program has started together with it, but not what those have started. So this script starts the
# helper, hands it what it has to know, and stays as long as the helper: its end tells the program that nobody answers.
param(
  [Parameter(Mandatory = $true)][string]$HelperPath,
  [Parameter(Mandatory = $true)][string]$PayloadPath
)
$ErrorActionPreference = 'Stop'
$text = [IO.File]::ReadAllText($PayloadPath, [Text.Encoding]::UTF8)
$payload = [Convert]::ToBase64String([Text.Encoding]::UTF8.GetBytes($text))
Remove-Item -LiteralPath $PayloadPath -ErrorAction SilentlyContinue
$options = '-NoLogo -NoProfile -NonInteractive -ExecutionPolicy Bypass -WindowStyle Hidden'
$start = @{
  FilePath = Join-Path $PSHOME 'powershell.exe'
  ArgumentList = $options + ' -File "' + $HelperPath + '" -Payload ' + $payload
  WorkingDirectory = [IO.Path]::GetDirectoryName($HelperPath)
  WindowStyle = 'Hidden'
  PassThru = $true
}
$helper = Start-Process @start
$helper.WaitForExit()
