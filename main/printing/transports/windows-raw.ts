/*
 * Hands bytes to an installed Windows printer as one RAW spooler job and returns the job's number.
 * The bytes and a PowerShell script go into a fresh temporary folder. The script compiles a small
 * C# class that opens printer, document and page in that order and closes them in reverse, then
 * prints the number. The exit code is judged first and the text after it, and either can end the
 * call with an exception.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { decodeWindowsPrintOutput } from '../../../common/printing/windows-output'
import { powershell } from '../../../desktop/system/windows-programs'
import { state } from '../../frame/state'
import { assertBytes, type RawSend } from './send'

/** One raw job for the spooler. The printer's name travels in the environment, where it is never read as a command. */
const script = `$ErrorActionPreference = 'Stop'
Add-Type -TypeDefinition @'
using System;
using System.ComponentModel;
using System.IO;
using System.Runtime.InteropServices;

public static class QuorvoRawPrinter {
  [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)]
  struct Document { public string Name; public string OutputFile; public string DataType; }

  [DllImport("winspool.Drv", CharSet = CharSet.Unicode, SetLastError = true)]
  static extern bool OpenPrinterW(string name, out IntPtr printer, IntPtr defaults);
  [DllImport("winspool.Drv", SetLastError = true)]
  static extern bool ClosePrinter(IntPtr printer);
  [DllImport("winspool.Drv", CharSet = CharSet.Unicode, SetLastError = true)]
  static extern int StartDocPrinterW(IntPtr printer, int level, ref Document document);
  [DllImport("winspool.Drv", SetLastError = true)]
  static extern bool EndDocPrinter(IntPtr printer);
  [DllImport("winspool.Drv", SetLastError = true)]
  static extern bool StartPagePrinter(IntPtr printer);
  [DllImport("winspool.Drv", SetLastError = true)]
  static extern bool EndPagePrinter(IntPtr printer);
  [DllImport("winspool.Drv", SetLastError = true)]
  static extern bool WritePrinter(IntPtr printer, byte[] bytes, int length, out int written);

  static void Check(bool done) { if (!done) throw new Win32Exception(Marshal.GetLastWin32Error()); }

  public static int Send(string name, string file) {
    byte[] bytes = File.ReadAllBytes(file);
    IntPtr printer;
    Check(OpenPrinterW(name, out printer, IntPtr.Zero));
    try {
      Document document = new Document { Name = "QuorvoOnline - Cupom", DataType = "RAW" };
      int job = StartDocPrinterW(printer, 1, ref document);
      Check(job != 0);
      try {
        Check(StartPagePrinter(printer));
        try {
          int written;
          Check(WritePrinter(printer, bytes, bytes.Length, out written));
          if (written != bytes.Length) throw new IOException("A impressora recebeu os dados pela metade.");
        } finally { EndPagePrinter(printer); }
      } finally { EndDocPrinter(printer); }
      return job;
    } finally { ClosePrinter(printer); }
  }
}
'@
[Console]::OutputEncoding = [Text.Encoding]::UTF8
'JOB_ID=' + [QuorvoRawPrinter]::Send($env:QUORVO_RAW_PRINTER, $env:QUORVO_RAW_FILE)
`

/** Sends bytes as they are, past the driver's drawing. */
export async function sendRawToWindowsPrinter(printerName: string, bytes: Uint8Array): Promise<RawSend> {
  // The trimmed name is both what the spooler opens and what the result reports. A blank one ends
  // here, before a folder or a process exists.
  const name = printerName.trim()
  if (!name) throw new Error('Escolha a impressora.')
  assertBytes(bytes)
  const folder = await mkdtemp(join(state.desktop.folder('temp'), 'quorvo-raw-print-'))
  try {
    const data = join(folder, 'receipt.bin')
    const program = join(folder, 'raw-print.ps1')
    // Both files must be complete before PowerShell starts, but neither needs the other. The byte
    // order mark makes Windows PowerShell read the script as UTF-8 instead of the system's code
    // page.
    await Promise.all([writeFile(data, bytes), writeFile(program, `\uFEFF${script}`)])
    const { code, output, errors } = await state.machine.run(
      powershell(),
      ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-File', program],
      { env: { QUORVO_RAW_PRINTER: name, QUORVO_RAW_FILE: data }, limitMs: 30_000 },
    )
    const said = decodeWindowsPrintOutput(output)
    // An exception in the script ends it with a code other than 0. Its error text is preferred,
    // then its normal output, then a fixed sentence.
    if (code !== 0)
      throw new Error(decodeWindowsPrintOutput(errors) || said || 'O Windows não aceitou o trabalho de impressão.')
    // 'JOB_ID=57' gives 57. Without a match Number(undefined) is NaN, which the next line refuses
    // just as it does 0.
    const spoolJobId = Number(/JOB_ID=(\d+)/i.exec(said)?.[1])
    if (!spoolJobId) throw new Error('O Windows não devolveu o número do trabalho de impressão.')
    return { printerName: name, spoolJobId, acceptedByWindows: true }
  } finally {
    // Runs after success and failure alike. A failed removal is swallowed, because an exception
    // from here would replace the result and report an accepted job as refused.
    await rm(folder, { recursive: true, force: true }).catch(() => {})
  }
}
