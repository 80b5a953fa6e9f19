# What only Windows itself can do for the program's window: dialogs of the system, the taskbar, notices, the end of the
# session. One JSON record a line comes in, one a line goes out. Texts from people arrive as data, never as commands.
$ErrorActionPreference = 'Stop'
$utf8 = New-Object System.Text.UTF8Encoding $false
$script:reader = New-Object System.IO.StreamReader ([Console]::OpenStandardInput()), $utf8
$script:writer = New-Object System.IO.StreamWriter ([Console]::OpenStandardOutput()), $utf8
$writer.AutoFlush = $true
Add-Type -AssemblyName 'System.Windows.Forms', 'System.Drawing'
Add-Type -ReferencedAssemblies 'System.Windows.Forms', 'System.Drawing' -TypeDefinition @'
using System;
using System.Runtime.InteropServices;
using System.Windows.Forms;

public class Owner : IWin32Window {
  public IntPtr Handle { get; set; }
}

public static class Native {
  [StructLayout(LayoutKind.Sequential)]
  struct FlashInfo { public uint size; public IntPtr window; public uint flags; public uint count; public uint timeout; }
  [StructLayout(LayoutKind.Sequential, Pack = 4)]
  struct Key { public Guid format; public uint id; }
  [StructLayout(LayoutKind.Sequential)]
  struct Value { public ushort type; public ushort a, b, c; public IntPtr pointer; public IntPtr rest; }

  [DllImport("user32.dll")] static extern bool FlashWindowEx(ref FlashInfo info);
  [DllImport("user32.dll")] static extern bool SetWindowPos(IntPtr window, IntPtr after, int x, int y, int w, int h, uint flags);
  [DllImport("user32.dll")] static extern IntPtr SendMessage(IntPtr window, int message, IntPtr kind, IntPtr value);
  [DllImport("shell32.dll")] static extern int SHGetPropertyStoreForWindow(IntPtr window, ref Guid kind, out IPropertyStore store);

  [ComImport, Guid("886D8EEB-8CF2-4446-8D02-CDBA1DBDCF99"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
  interface IPropertyStore {
    void GetCount(out uint count);
    void GetAt(uint index, out Key key);
    void GetValue(ref Key key, out Value value);
    void SetValue(ref Key key, ref Value value);
    void Commit();
  }
  [ComImport, Guid("EA1AFB91-9E28-4B86-90E9-9E9F8A5EEFAF"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
  interface ITaskbarList3 {
    void HrInit();
    void AddTab(IntPtr window);
    void DeleteTab(IntPtr window);
    void ActivateTab(IntPtr window);
    void SetActiveAlt(IntPtr window);
    void MarkFullscreenWindow(IntPtr window, bool on);
    void SetProgressValue(IntPtr window, ulong done, ulong all);
    void SetProgressState(IntPtr window, int state);
  }
  [ComImport, Guid("56FDF344-FD6D-11d0-958A-006097C9A090")]
  class TaskbarList { }

  public static void Flash(IntPtr window) {
    var info = new FlashInfo { window = window, flags = 2 | 12, count = 5 };
    info.size = (uint)Marshal.SizeOf(info);
    FlashWindowEx(ref info);
  }
  public static void OnTop(IntPtr window, bool on) {
    SetWindowPos(window, new IntPtr(on ? -1 : -2), 0, 0, 0, 0, 0x13);
  }
  public static void Icon(IntPtr window, IntPtr icon) {
    SendMessage(window, 0x80, IntPtr.Zero, icon);
    SendMessage(window, 0x80, new IntPtr(1), icon);
  }
  public static void Busy(IntPtr window, bool on) {
    var bar = (ITaskbarList3)new TaskbarList();
    bar.HrInit();
    bar.SetProgressState(window, on ? 1 : 0);
  }
  // The taskbar groups the window with the program's own shortcut, not with the browser.
  public static void Identify(IntPtr window, string id) {
    var kind = typeof(IPropertyStore).GUID;
    IPropertyStore store;
    if (SHGetPropertyStoreForWindow(window, ref kind, out store) != 0) return;
    var key = new Key { format = new Guid("9F4C2855-9F79-4B39-A8D0-E1D42DE1D5F3"), id = 5 };
    var value = new Value { type = 31, pointer = Marshal.StringToCoTaskMemUni(id) };
    store.SetValue(ref key, ref value);
    store.Commit();
    Marshal.FreeCoTaskMem(value.pointer);
  }
}
'@
[System.Windows.Forms.Application]::EnableVisualStyles()
$script:identity = $env:QUORVO_WINDOWS_ID
$script:icons = @{}

function Send($record) { $writer.WriteLine((ConvertTo-Json -InputObject $record -Compress -Depth 6)) }

# The browser needs a moment before its window exists.
function WindowOf($id) {
  for ($try = 0; $try -lt 50; $try++) {
    $found = Get-Process -Id $id -ErrorAction SilentlyContinue
    if (-not $found) { return [IntPtr]::Zero }
    if ($found.MainWindowHandle -ne [IntPtr]::Zero) { return $found.MainWindowHandle }
    Start-Sleep -Milliseconds 100
  }
  return [IntPtr]::Zero
}

function OwnerOf($request) {
  if (-not $request.pid) { return $null }
  $handle = WindowOf $request.pid
  if ($handle -eq [IntPtr]::Zero) { return $null }
  return New-Object Owner -Property @{ Handle = $handle }
}

function FilterOf($filters) {
  return (@($filters) | ForEach-Object {
    $patterns = (@($_.extensions) | ForEach-Object { if ($_ -eq '*') { '*.*' } else { "*.$_" } }) -join ';'
    "$($_.name -replace '\|', ' ')|$patterns"
  }) -join '|'
}

function Ask($request) {
  $form = New-Object System.Windows.Forms.Form -Property @{
    Text = $request.title; StartPosition = 'CenterParent'; FormBorderStyle = 'FixedDialog'; MaximizeBox = $false
    MinimizeBox = $false; ShowInTaskbar = $false; AutoSize = $true; AutoSizeMode = 'GrowAndShrink'
    Padding = New-Object System.Windows.Forms.Padding 20, 20, 20, 16
    Font = New-Object System.Drawing.Font 'Segoe UI', 10
  }
  $rows = New-Object System.Windows.Forms.TableLayoutPanel -Property @{ AutoSize = $true; ColumnCount = 2; Dock = 'Fill' }
  $kind = @{ error = 'Error'; warning = 'Warning'; question = 'Question'; info = 'Information' }[[string]$request.type]
  $image = [System.Drawing.SystemIcons]::$kind.ToBitmap()
  $picture = New-Object System.Windows.Forms.PictureBox -Property @{ Image = $image; SizeMode = 'AutoSize' }
  $picture.Margin = New-Object System.Windows.Forms.Padding 0, 0, 16, 0
  $text = New-Object System.Windows.Forms.Label -Property @{ AutoSize = $true; UseMnemonic = $false }
  $text.MaximumSize = New-Object System.Drawing.Size 460, 0
  $text.Text = (@($request.message, $request.detail) | Where-Object { $_ }) -join "`r`n`r`n"
  $buttons = New-Object System.Windows.Forms.FlowLayoutPanel -Property @{ AutoSize = $true; Anchor = 'Right' }
  $buttons.Margin = New-Object System.Windows.Forms.Padding 0, 20, 0, 0
  $form.Tag = $request.cancel
  for ($i = 0; $i -lt @($request.buttons).Count; $i++) {
    $button = New-Object System.Windows.Forms.Button -Property @{ AutoSize = $true; UseMnemonic = $false }
    $button.MinimumSize = New-Object System.Drawing.Size 96, 34
    $button.Text = @($request.buttons)[$i]
    $button.Tag = $i
    $button.Add_Click({ $this.FindForm().Tag = $this.Tag; $this.FindForm().Close() })
    $buttons.Controls.Add($button)
    # The button that has the focus takes Enter before the form's own does.
    if ($i -eq [int]$request.enter) { $form.AcceptButton = $button; $chosen = $button }
  }
  $escape = New-Object System.Windows.Forms.Button
  $escape.Add_Click({ $form.Close() })
  $form.CancelButton = $escape
  $rows.Controls.Add($picture, 0, 0)
  $rows.Controls.Add($text, 1, 0)
  $rows.Controls.Add($buttons, 1, 1)
  $form.Controls.Add($rows)
  $form.ActiveControl = $chosen
  [void]$form.ShowDialog((OwnerOf $request))
  $answer = $form.Tag
  $form.Dispose()
  return $answer
}

function Answer($request) {
  switch ($request.do) {
    'files' {
      $dialog = New-Object System.Windows.Forms.OpenFileDialog
      $dialog.Title = $request.title; $dialog.Multiselect = [bool]$request.several; $dialog.Filter = FilterOf $request.filters
      if ($request.folder) { $dialog.InitialDirectory = $request.folder }
      if ($dialog.ShowDialog((OwnerOf $request)) -eq 'OK') { return , @($dialog.FileNames) }
      return , @()
    }
    'folder' {
      $dialog = New-Object System.Windows.Forms.FolderBrowserDialog
      $dialog.Description = $request.title; $dialog.ShowNewFolderButton = $true
      if ($request.folder) { $dialog.SelectedPath = $request.folder }
      if ($dialog.ShowDialog((OwnerOf $request)) -eq 'OK') { return $dialog.SelectedPath }
      return $null
    }
    'target' {
      $dialog = New-Object System.Windows.Forms.SaveFileDialog
      $dialog.Title = $request.title; $dialog.Filter = FilterOf @($request.filter)
      $folder = [IO.Path]::GetDirectoryName($request.path)
      if ($folder) { $dialog.InitialDirectory = $folder }
      $dialog.FileName = [IO.Path]::GetFileName($request.path)
      if ($dialog.ShowDialog((OwnerOf $request)) -eq 'OK') { return $dialog.FileName }
      return $null
    }
    'ask' { return Ask $request }
    'open' {
      $start = New-Object System.Diagnostics.ProcessStartInfo ([string]$request.target)
      $start.UseShellExecute = $true
      [void][System.Diagnostics.Process]::Start($start)
      return $true
    }
    'show' { Start-Process -FilePath 'explorer.exe' -ArgumentList ('/select,"' + $request.target + '"'); return $true }
    'copy' { [System.Windows.Forms.Clipboard]::SetDataObject([string]$request.text, $true, 5, 100); return $true }
    'copyFile' {
      $files = New-Object System.Collections.Specialized.StringCollection
      [void]$files.Add([string]$request.target)
      $data = New-Object System.Windows.Forms.DataObject
      $data.SetFileDropList($files)
      [System.Windows.Forms.Clipboard]::SetDataObject($data, $true, 5, 100)
      return $true
    }
    'proxy' {
      $address = [Uri]$request.address
      $proxy = [Net.WebRequest]::GetSystemWebProxy()
      if ($proxy.IsBypassed($address)) { return $null }
      return $proxy.GetProxy($address).AbsoluteUri
    }
    'roots' {
      $stores = 'Cert:\LocalMachine\Root', 'Cert:\CurrentUser\Root'
      return , @(Get-ChildItem $stores | Sort-Object Thumbprint -Unique | ForEach-Object { [Convert]::ToBase64String($_.RawData) })
    }
    'paper' {
      $printer = New-Object System.Drawing.Printing.PrinterSettings
      if ($request.printer) { $printer.PrinterName = $request.printer }
      if (-not $printer.IsValid) { return $null }
      $page = $printer.DefaultPageSettings
      return @{
        width = $page.PaperSize.Width / 100; height = $page.PaperSize.Height / 100
        margin = [Math]::Max($page.HardMarginX, $page.HardMarginY) / 100
      }
    }
    'screens' {
      return , @([System.Windows.Forms.Screen]::AllScreens | ForEach-Object {
        $area = $_.WorkingArea
        @{ primary = $_.Primary; workArea = @{ x = $area.X; y = $area.Y; width = $area.Width; height = $area.Height } }
      })
    }
    'window' {
      $window = WindowOf $request.pid
      if ($window -eq [IntPtr]::Zero) { return $false }
      if ($identity) { [Native]::Identify($window, $identity) }
      if ($request.icon -and (Test-Path -LiteralPath $request.icon)) {
        if ($request.icon -like '*.ico') { $icon = New-Object System.Drawing.Icon $request.icon }
        else { $icon = [System.Drawing.Icon]::FromHandle((New-Object System.Drawing.Bitmap $request.icon).GetHicon()) }
        $icons[[string]$request.pid] = $icon # the window only borrows it
        [Native]::Icon($window, $icon.Handle)
      }
      return $true
    }
    'flash' { [Native]::Flash((WindowOf $request.pid)); return $true }
    'top' { [Native]::OnTop((WindowOf $request.pid), [bool]$request.on); return $true }
    'busy' { [Native]::Busy((WindowOf $request.pid), [bool]$request.on); return $true }
    'notice' {
      $notice = New-Object System.Windows.Forms.NotifyIcon
      $notice.Icon = [System.Drawing.SystemIcons]::Information
      if ($icons.Count) { $notice.Icon = @($icons.Values)[0] }
      $notice.Tag = $request.notice
      $notice.Add_BalloonTipClicked({ Send @{ event = 'notice'; notice = $this.Tag }; $this.Dispose() })
      $notice.Add_BalloonTipClosed({ $this.Dispose() })
      $notice.Visible = $true
      $kind = 'Info'
      if ($request.silent) { $kind = 'None' }
      $notice.ShowBalloonTip(10000, $request.title, $request.body, $kind)
      return $true
    }
  }
  throw "Unknown request: $($request.do)"
}

# A window that is never shown: only windows are told that the session ends.
$script:ear = New-Object System.Windows.Forms.Form -Property @{ ShowInTaskbar = $false; Opacity = 0; WindowState = 'Minimized' }
[void]$ear.Handle
[Microsoft.Win32.SystemEvents]::add_SessionEnding({ Send @{ event = 'sessionAsked' } })
[Microsoft.Win32.SystemEvents]::add_SessionEnded({ Send @{ event = 'sessionEnds' } })
[Microsoft.Win32.SystemEvents]::add_DisplaySettingsChanged({ Send @{ event = 'displays'; displays = (Answer @{ do = 'screens' }) } })

$script:next = $reader.ReadLineAsync()
$timer = New-Object System.Windows.Forms.Timer -Property @{ Interval = 30 }
$timer.Add_Tick({
  while ($script:next.IsCompleted) {
    $line = $script:next.Result
    if ($null -eq $line) { [System.Windows.Forms.Application]::Exit(); return }
    # The next line is awaited first: a dialog keeps this call busy while others go on.
    $script:next = $reader.ReadLineAsync()
    $request = $null
    try {
      $request = ConvertFrom-Json $line
      $result = Answer $request
      Send @{ id = $request.id; result = $result }
    } catch {
      Send @{ id = $request.id; error = $_.Exception.Message }
    }
  }
})
$timer.Start()
Send @{ event = 'ready' }
[System.Windows.Forms.Application]::Run()
