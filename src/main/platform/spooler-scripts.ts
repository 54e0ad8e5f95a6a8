// PowerShell scripts for printing. Values are passed in environment variables to prevent injection.

/**
 * Starts every script. Output is UTF-8 instead of the console's code page, and an error is reported as
 * its message alone, without PowerShell's source excerpt and stack.
 */
const PRELUDE = `
$ErrorActionPreference = 'Stop'
[Console]::OutputEncoding = New-Object Text.UTF8Encoding $false
trap { [Console]::Error.WriteLine($_.Exception.GetBaseException().Message); exit 1 }`;

/** Sends PELLUVO_RAW_FILE to PELLUVO_PRINTER. Outputs "ok", or the failed step and its error code. */
export const RAW_PRINT_PS = `${PRELUDE}
Add-Type -TypeDefinition @'
using System;
using System.Runtime.InteropServices;

public static class PelluvoRawPrint {
  [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)]
  struct Document {
    public string Name;
    public string OutputFile;
    public string DataType;
  }

  const string Spooler = "winspool.drv";
  [DllImport(Spooler, CharSet = CharSet.Unicode, SetLastError = true)]
  static extern bool OpenPrinter(string name, out IntPtr printer, IntPtr defaults);
  [DllImport(Spooler, CharSet = CharSet.Unicode, SetLastError = true)]
  static extern int StartDocPrinter(IntPtr printer, int level, ref Document document);
  [DllImport(Spooler, SetLastError = true)]
  static extern bool StartPagePrinter(IntPtr printer);
  [DllImport(Spooler, SetLastError = true)]
  static extern bool WritePrinter(IntPtr printer, byte[] bytes, int count, out int written);
  [DllImport(Spooler)]
  static extern bool EndPagePrinter(IntPtr printer);
  [DllImport(Spooler)]
  static extern bool EndDocPrinter(IntPtr printer);
  [DllImport(Spooler)]
  static extern bool ClosePrinter(IntPtr printer);

  static string Failed(string step) {
    return step + " " + Marshal.GetLastWin32Error();
  }

  public static string Send(string name, byte[] bytes) {
    IntPtr printer;
    if (!OpenPrinter(name, out printer, IntPtr.Zero)) return Failed("open");
    try {
      Document document = new Document { Name = "Pelluvo receipt", OutputFile = null, DataType = "RAW" };
      if (StartDocPrinter(printer, 1, ref document) == 0) return Failed("start");
      try {
        int written;
        StartPagePrinter(printer);
        bool taken = WritePrinter(printer, bytes, bytes.Length, out written);
        string result = taken && written == bytes.Length ? "ok" : Failed("write");
        EndPagePrinter(printer);
        return result;
      } finally {
        EndDocPrinter(printer);
      }
    } finally {
      ClosePrinter(printer);
    }
  }
}
'@
[PelluvoRawPrint]::Send($env:PELLUVO_PRINTER, [IO.File]::ReadAllBytes($env:PELLUVO_RAW_FILE))
`;

/** Matches printers that write a file or send a fax, and ask for its name or number each time. */
export const VIRTUAL_PRINTER = String.raw`PDF|XPS|OneNote|\bFax\b`;

/**
 * Prints PELLUVO_PDF_FILE through the driver, on paper matching the page size. Windows has no command
 * that prints a PDF, so each page is rendered with Windows.Data.Pdf and printed with System.Drawing.
 */
export const PRINT_PDF_PS = `${PRELUDE}
Add-Type -AssemblyName System.Drawing
Add-Type -AssemblyName System.Windows.Forms
Add-Type -AssemblyName System.Runtime.WindowsRuntime
[void][Windows.Storage.StorageFile, Windows.Storage, ContentType = WindowsRuntime]
[void][Windows.Data.Pdf.PdfDocument, Windows.Data.Pdf, ContentType = WindowsRuntime]
[void][Windows.Data.Pdf.PdfPageRenderOptions, Windows.Data.Pdf, ContentType = WindowsRuntime]
[void][Windows.Storage.Streams.InMemoryRandomAccessStream, Windows.Storage.Streams, ContentType = WindowsRuntime]

$asTask = [System.WindowsRuntimeSystemExtensions].GetMethods() |
  Where-Object { $_.Name -eq 'AsTask' -and $_.GetParameters().Count -eq 1 }
function Get-AsTask($kind) {
  $asTask | Where-Object { $_.GetParameters()[0].ParameterType.Name -eq $kind } | Select-Object -First 1
}
$taskOfResult = Get-AsTask 'IAsyncOperation\`1'
$taskOfAction = Get-AsTask 'IAsyncAction'
function Wait-Result($operation, $type) {
  $task = $taskOfResult.MakeGenericMethod($type).Invoke($null, @($operation))
  $task.Wait()
  $task.Result
}

$job = New-Object System.Drawing.Printing.PrintDocument
$job.DocumentName = 'Pelluvo receipt'
$job.PrintController = New-Object System.Drawing.Printing.StandardPrintController
if ($env:PELLUVO_PRINTER) { $job.PrinterSettings.PrinterName = $env:PELLUVO_PRINTER }
elseif (-not $env:PELLUVO_ASK -and $job.PrinterSettings.PrinterName -match '${VIRTUAL_PRINTER}') { 'missing'; return }
if (-not $job.PrinterSettings.IsValid) { 'missing'; return }
$job.PrinterSettings.Copies = [int16]$env:PELLUVO_COPIES
$job.PrinterSettings.Collate = $true
if ($env:PELLUVO_ASK) {
  $dialog = New-Object System.Windows.Forms.PrintDialog
  $dialog.UseEXDialog = $true
  $dialog.Document = $job
  if ($dialog.ShowDialog() -ne 'OK') { 'cancelled'; return }
}

$file = Wait-Result ([Windows.Storage.StorageFile]::GetFileFromPathAsync($env:PELLUVO_PDF_FILE)) ([Windows.Storage.StorageFile])
$pdf = Wait-Result ([Windows.Data.Pdf.PdfDocument]::LoadFromFileAsync($file)) ([Windows.Data.Pdf.PdfDocument])
# PDF page sizes are in 1/96 inch, printer sizes in 1/100 inch.
$sizes = @(0..($pdf.PageCount - 1) | ForEach-Object { $pdf.GetPage($_).Size })
$script:next = 0
$job.add_QueryPageSettings({
  param($source, $query)
  $size = $sizes[$script:next]
  $width = [int][Math]::Round($size.Width / 0.96)
  $height = [int][Math]::Ceiling($size.Height / 0.96)
  $known = $job.PrinterSettings.PaperSizes | Where-Object {
    [Math]::Abs($_.Width - $width) -le 4 -and [Math]::Abs($_.Height - $height) -le 4
  } | Select-Object -First 1
  if (-not $known) {
    $known = New-Object System.Drawing.Printing.PaperSize 'Bill', $width, $height
  }
  $query.PageSettings.PaperSize = $known
  $query.PageSettings.Landscape = $false
})
$job.add_PrintPage({
  param($source, $sheet)
  $page = $pdf.GetPage($script:next)
  $options = New-Object Windows.Data.Pdf.PdfPageRenderOptions
  $options.DestinationWidth = [uint32]($page.Size.Width / 96 * 300)
  $drawn = New-Object Windows.Storage.Streams.InMemoryRandomAccessStream
  $taskOfAction.Invoke($null, @($page.RenderToStreamAsync($drawn, $options))).Wait()
  $drawn.Seek(0)
  $picture = [System.Drawing.Image]::FromStream([System.IO.WindowsRuntimeStreamExtensions]::AsStream($drawn))
  $left = -$sheet.PageSettings.HardMarginX
  $top = -$sheet.PageSettings.HardMarginY
  $width = $page.Size.Width / 0.96
  $height = $page.Size.Height / 0.96
  $printable = $sheet.PageSettings.PrintableArea.Width
  if ($env:PELLUVO_FIT -and $printable -gt 0 -and $printable -lt $width) {
    # The origin of the drawing surface is the corner of the printable area.
    $left = 0
    $top = 0
    $height = $height * $printable / $width
    $width = $printable
  }
  $sheet.Graphics.DrawImage($picture, [single]$left, [single]$top, [single]$width, [single]$height)
  $picture.Dispose()
  $script:next++
  $sheet.HasMorePages = $script:next -lt $pdf.PageCount
})
$job.Print()
'ok'
`;

/** Outputs the installed printers' names, one per line. */
export const PRINTERS_PS = `${PRELUDE}
Add-Type -AssemblyName System.Drawing
[System.Drawing.Printing.PrinterSettings]::InstalledPrinters
`;

/** Outputs the default printer as "name,driver,port". Outputs nothing if there is none. */
export const DEFAULT_PRINTER_PS = String.raw`${PRELUDE}
(Get-ItemProperty 'HKCU:\Software\Microsoft\Windows NT\CurrentVersion\Windows').Device
`;
