# Prints receipts one after the other, so that only the first waits for PowerShell and the drawing library. One JSON
# request a line comes in, one JSON answer a line goes out. A script that prints sets the mark below right before its job:
# from then on paper may come out, and nobody may simply try again.
$ErrorActionPreference = 'Stop'
$utf8 = New-Object System.Text.UTF8Encoding $false
$requests = New-Object System.IO.StreamReader ([Console]::OpenStandardInput()), $utf8
$answers = New-Object System.IO.StreamWriter ([Console]::OpenStandardOutput()), $utf8
$answers.AutoFlush = $true
Add-Type -AssemblyName 'System.Drawing'
$answers.WriteLine('{"ready":true}')

while ($null -ne ($line = $requests.ReadLine())) {
  $global:QuorvoPrintJobStarted = $false
  $id = 0
  try {
    $request = ConvertFrom-Json -InputObject $line
    $id = $request.id
    $parameters = @{}
    foreach ($one in $request.arguments.PSObject.Properties) { $parameters[$one.Name] = $one.Value }
    $script = [string]$request.scriptPath
    $said = @(& $script @parameters)
    $result = $null
    if ($said.Count) { try { $result = ConvertFrom-Json -InputObject ([string]$said[-1]) } catch { } }
    if (-not $result -or -not $result.ok) {
      $global:QuorvoPrintJobStarted = $true
      throw 'O driver nao confirmou o trabalho. Confira a fila antes de reimprimir.'
    }
    $answer = @{ id = $id; ok = $true; result = $result }
  } catch {
    $reason = $_.Exception
    while ($reason.InnerException) { $reason = $reason.InnerException }
    $answer = @{ id = $id; ok = $false; error = [string]$reason.Message; mayHavePrinted = [bool]$global:QuorvoPrintJobStarted }
  }
  $answers.WriteLine((ConvertTo-Json -InputObject $answer -Compress -Depth 8))
}
