# Points this program's shortcuts at the launcher that stays when versions change. Its paths come from the environment,
# never as part of its text, and of the person's other shortcuts it touches none.
$ErrorActionPreference = 'Stop'
$shell = New-Object -ComObject WScript.Shell
$desktop = [Environment]::GetFolderPath('Desktop')
$programs = Join-Path $env:APPDATA 'Microsoft\Windows\Start Menu\Programs'
$pinned = Join-Path $env:APPDATA 'Microsoft\Internet Explorer\Quick Launch\User Pinned\TaskBar'
$own = @($desktop, $programs, (Join-Path $programs 'Velmaro'), $pinned) | Where-Object { $_ } | ForEach-Object {
  Join-Path $_ 'QuorvoOnline.lnk'
}
$found = @($desktop, $programs) | Where-Object { $_ -and (Test-Path -LiteralPath $_) } | ForEach-Object {
  Get-ChildItem -LiteralPath $_ -Filter '*.lnk' -File -Recurse -ErrorAction SilentlyContinue
} | ForEach-Object { $_.FullName }

function Test-Belongs($file) {
  if ($own -icontains $file) { return $true }
  if (@('QuorvoOnline', 'Quorvo') -inotcontains [IO.Path]::GetFileNameWithoutExtension($file)) { return $false }
  try {
    $link = $shell.CreateShortcut($file)
    $opens = $link.TargetPath + ' ' + $link.Arguments
    return $opens -imatch 'QuorvoOnline\.exe|\\QuorvoOnline\\|Update\.exe.*processStart'
  } catch {
    return $false
  }
}

function Write-Link($file, $target, $arguments, $folder, $description) {
  [void][IO.Directory]::CreateDirectory([IO.Path]::GetDirectoryName($file))
  $link = $shell.CreateShortcut($file)
  $link.TargetPath = $target
  $link.Arguments = $arguments
  $link.WorkingDirectory = $folder
  $link.IconLocation = $env:QUORVO_INSTALLED_EXE + ',0'
  $link.Description = $description
  $link.Save()
}

$arguments = [string]$env:QUORVO_SHORTCUT_ARGUMENTS
foreach ($file in @($own) + @($found) | Where-Object { $_ } | Sort-Object -Unique) {
  if (Test-Belongs $file) {
    Write-Link $file $env:QUORVO_STABLE_LAUNCHER $arguments $env:QUORVO_INSTALL_ROOT 'QuorvoOnline - Frente de Caixa'
  }
}
$recovery = Join-Path $programs 'QuorvoOnline - Recuperacao.lnk'
$about = 'QuorvoOnline - abertura de recuperacao'
Write-Link $recovery $env:QUORVO_INSTALLED_EXE '--quorvo-shortcut-recovery' $env:QUORVO_INSTALLED_DIR $about
