// Native save and folder dialogs, which the browser's file chooser can't provide.
import { execFile } from 'node:child_process';
import { basename, dirname } from 'node:path';

type Dialog = { kind: 'save'; path: string } | { kind: 'folder'; title: string };

interface Command {
  program: string;
  args: string[];
  env?: Record<string, string>;
}

/** The value is passed in an environment variable, so it can never be run as script. */
const WINDOWS_SCRIPTS = {
  save: `$dialog = New-Object System.Windows.Forms.SaveFileDialog
$dialog.InitialDirectory = [IO.Path]::GetDirectoryName($env:PELLUVO_DIALOG_VALUE)
$dialog.FileName = [IO.Path]::GetFileName($env:PELLUVO_DIALOG_VALUE)
$dialog.DefaultExt = [IO.Path]::GetExtension($env:PELLUVO_DIALOG_VALUE)
if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.FileName }`,
  folder: `$dialog = New-Object System.Windows.Forms.FolderBrowserDialog
$dialog.Description = $env:PELLUVO_DIALOG_VALUE
if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.SelectedPath }`,
};
const WINDOWS_PRELUDE = `[Console]::OutputEncoding = [Text.Encoding]::UTF8
Add-Type -AssemblyName System.Windows.Forms
$owner = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true }
`;

function windowsCommand(dialog: Dialog): Command {
  return {
    program: 'powershell.exe',
    args: ['-NoProfile', '-STA', '-Command', WINDOWS_PRELUDE + WINDOWS_SCRIPTS[dialog.kind]],
    env: { PELLUVO_DIALOG_VALUE: dialog.kind === 'save' ? dialog.path : dialog.title },
  };
}

function macCommand(dialog: Dialog): Command {
  const [expression, values] =
    dialog.kind === 'save'
      ? [
          'choose file name default name (item 1 of argv) default location POSIX file (item 2 of argv)',
          [basename(dialog.path), dirname(dialog.path)],
        ]
      : ['choose folder with prompt (item 1 of argv)', [dialog.title]];
  const script = ['on run argv', `POSIX path of (${expression})`, 'end run'];
  return { program: 'osascript', args: [...script.flatMap((line) => ['-e', line]), ...values] };
}

function linuxCommands(dialog: Dialog): Command[] {
  return dialog.kind === 'save'
    ? [
        {
          program: 'zenity',
          args: ['--file-selection', '--save', '--confirm-overwrite', `--filename=${dialog.path}`],
        },
        { program: 'kdialog', args: ['--getsavefilename', dialog.path] },
      ]
    : [
        {
          program: 'zenity',
          args: ['--file-selection', '--directory', `--title=${dialog.title}`],
        },
        { program: 'kdialog', args: ['--title', dialog.title, '--getexistingdirectory', '.'] },
      ];
}

/** Returns the chosen path, null when cancelled, or undefined when the program isn't installed. */
function runDialog({ program, args, env }: Command): Promise<string | null | undefined> {
  return new Promise((resolve, reject) => {
    // Not `windowsHide`, which can also hide the dialog. The till runs without a console window, and
    // PowerShell then opens none either.
    const options = { env: { ...process.env, ...env } };
    execFile(program, args, options, (error, stdout, stderr) => {
      const path = stdout.replace(/\r?\n$/, '');
      if (!error) resolve(path || null);
      else if (error.code === 'ENOENT') resolve(undefined);
      // Exit code 1 means cancelled, unless the program couldn't open the display.
      else if (Number(error.code) === 1 && !/display/i.test(stderr)) resolve(null);
      else reject(new Error(`The dialog could not be opened: ${stderr.trim() || error.message}`));
    });
  });
}

/** Returns the chosen path, null when cancelled, or undefined when no dialog program is installed. */
export async function showSystemDialog(dialog: Dialog): Promise<string | null | undefined> {
  if (process.platform === 'win32') return runDialog(windowsCommand(dialog));
  if (process.platform === 'darwin') return runDialog(macCommand(dialog));
  for (const command of linuxCommands(dialog)) {
    const path = await runDialog(command);
    if (path !== undefined) return path;
  }
  return undefined;
}
