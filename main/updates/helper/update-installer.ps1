# Runs the helper program with the version that is installed now. It works outside that version's folder, which the
# installer may want to remove.
param([Parameter(Mandatory = $true)][string]$Payload)
$ErrorActionPreference = 'Stop'
$told = [Text.Encoding]::UTF8.GetString([Convert]::FromBase64String($Payload)) | ConvertFrom-Json
$start = @{
  FilePath = $told.fallbackExe
  ArgumentList = '"' + $told.helperProgram + '" ' + $Payload
  WorkingDirectory = [IO.Path]::GetDirectoryName($PSCommandPath)
  WindowStyle = 'Hidden'
  PassThru = $true
}
$helper = Start-Process @start
# Without its handle the exit code is lost.
[void]$helper.Handle
$helper.WaitForExit()
exit $helper.ExitCode
