/**
 * Runs in PowerShell and gets its folders as data, never as part of its text. It ends no process of this version and
 * deletes nothing but this user's "QuorvoOnline" folder under the computer's program data.
 */
export const repairScript = [
  "$ErrorActionPreference = 'SilentlyContinue'",
  '[Console]::OutputEncoding = [Text.Encoding]::UTF8',
  '$data = [Text.Encoding]::UTF8.GetString([Convert]::FromBase64String($env:QUORVO_REPAIR_PAYLOAD)) | ConvertFrom-Json',
  "function Full($path) { if ($path) { [IO.Path]::GetFullPath($path).TrimEnd('\\') } else { '' } }",
  '$app = Full $data.currentAppDirectory',
  '$install = Full $data.currentInstallRoot',
  '$legacy = @($data.legacyRoots | ForEach-Object { Full $_ })',
  '$report = New-Object System.Collections.Generic.List[string]',
  `function Inside($path, $root) {
    if (-not $path -or -not $root) { return $false }
    $full = Full $path
    $full -ieq $root -or $full.StartsWith($root + '\\', [StringComparison]::OrdinalIgnoreCase)
  }`,
  `function Targets {
    @(Get-CimInstance Win32_Process -Filter "Name='QuorvoOnline.exe'" | Where-Object {
      $path = $_.ExecutablePath
      if ($_.ProcessId -eq $data.currentPid -or -not $path) { return $false }
      if ($legacy | Where-Object { Inside $path $_ }) { return $true }
      (Inside $path $install) -and -not (Inside $path $app) -and ((Split-Path (Split-Path $path) -Leaf) -ilike 'app-*')
    })
  }`,
  `for ($pass = 0; $pass -lt 10; $pass++) {
    $targets = Targets
    if (-not $targets) { break }
    foreach ($target in $targets) {
      $report.Add("encerrando PID $($target.ProcessId): $($target.ExecutablePath)")
      Stop-Process -Id $target.ProcessId -Force
      if (Get-Process -Id $target.ProcessId) { & taskkill.exe /PID $target.ProcessId /T /F | Out-Null }
    }
    Start-Sleep -Milliseconds 400
  }`,
  `$left = Targets
  if ($left) {
    $report.Add('processos antigos ainda abertos: ' + (($left | ForEach-Object { $_.ProcessId }) -join ','))
    $report | Write-Output
    exit 5
  }`,
  `function RemoveGuarded($target, $parent, $leaf) {
    if (-not (Inside $target $parent) -or (Split-Path $target -Leaf) -inotlike $leaf) { $report.Add("alvo recusado: $target"); return }
    if (-not (Test-Path -LiteralPath $target)) { return }
    for ($try = 0; $try -lt 8 -and (Test-Path -LiteralPath $target); $try++) {
      Remove-Item -LiteralPath $target -Recurse -Force
      if (Test-Path -LiteralPath $target) { Start-Sleep -Milliseconds 500 }
    }
    if (Test-Path -LiteralPath $target) {
      $aside = $target + '-ANTIGO-' + (Get-Date -Format 'yyyyMMddHHmmss')
      Move-Item -LiteralPath $target -Destination $aside -Force
      Remove-Item -LiteralPath $aside -Recurse -Force
    }
    if (Test-Path -LiteralPath $target) { $report.Add("nao removido: $target") } else { $report.Add("removido: $target") }
  }`,
  "$parent = if ($env:ProgramData -and $env:USERNAME) { Full (Join-Path $env:ProgramData $env:USERNAME) } else { '' }",
  "foreach ($root in $legacy) { RemoveGuarded $root $parent 'QuorvoOnline' }",
  '$report | Write-Output',
  'exit 0',
].join('; ')
