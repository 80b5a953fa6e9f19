# Tells the installed printers with their drivers, as one JSON record. Where Windows' register of them does not answer, the
# drawing library still knows their names. A failure is one sentence and code 1.
$ErrorActionPreference = 'Stop'
[Console]::OutputEncoding = New-Object System.Text.UTF8Encoding $false
try {
  try {
    $printers = @(Get-CimInstance Win32_Printer | ForEach-Object {
      @{
        name = [string]$_.Name
        description = ([string]$_.DriverName + ' | ' + [string]$_.PortName).Trim(' |'.ToCharArray())
        status = [int]$_.PrinterStatus
        isDefault = [bool]$_.Default
      }
    })
  } catch {
    Add-Type -AssemblyName 'System.Drawing'
    $usual = (New-Object System.Drawing.Printing.PrinterSettings).PrinterName
    $printers = @([System.Drawing.Printing.PrinterSettings]::InstalledPrinters | ForEach-Object {
      @{ name = [string]$_; description = 'Driver do Windows'; status = 0; isDefault = $_ -eq $usual }
    })
  }
  ConvertTo-Json -Compress -Depth 4 -InputObject @{ printers = $printers }
} catch {
  [Console]::Error.Write($_.Exception.Message)
  exit 1
}
