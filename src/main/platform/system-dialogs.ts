// The operating system's own dialogs, for what the browser's chooser can't ask.
import { execFile } from 'node:child_process';
import { basename, dirname } from 'node:path';

export type Question = { kind: 'save'; path: string } | { kind: 'folder'; title: string };

interface Command {
  program: string;
  args: string[];
  env?: Record<string, string>;
}

/** Answers travel as UTF-8; the value arrives by the environment, never as a piece of the script. */
const WINDOWS_SCRIPTS = {
  save: `$dialog = New-Object System.Windows.Forms.SaveFileDialog
$dialog.InitialDirectory = [IO.Path]::GetDirectoryName($env:PELLUVO_ASKED)
$dialog.FileName = [IO.Path]::GetFileName($env:PELLUVO_ASKED)
if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.FileName }`,
  folder: `$dialog = New-Object System.Windows.Forms.FolderBrowserDialog
$dialog.Description = $env:PELLUVO_ASKED
if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.SelectedPath }`,
};
const WINDOWS_FRAME = `[Console]::OutputEncoding = [Text.Encoding]::UTF8
Add-Type -AssemblyName System.Windows.Forms
$owner = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true }
`;

function windowsCommand(question: Question): Command {
  return {
    program: 'powershell.exe',
    args: ['-NoProfile', '-STA', '-Command', WINDOWS_FRAME + WINDOWS_SCRIPTS[question.kind]],
    env: { PELLUVO_ASKED: question.kind === 'save' ? question.path : question.title },
  };
}

function macCommand(question: Question): Command {
  const [ask, values] =
    question.kind === 'save'
      ? [
          'choose file name default name (item 1 of argv) default location POSIX file (item 2 of argv)',
          [basename(question.path), dirname(question.path)],
        ]
      : ['choose folder with prompt (item 1 of argv)', [question.title]];
  const script = ['on run argv', `POSIX path of (${ask})`, 'end run'];
  return { program: 'osascript', args: [...script.flatMap((line) => ['-e', line]), ...values] };
}

function linuxCommands(question: Question): Command[] {
  return question.kind === 'save'
    ? [
        {
          program: 'zenity',
          args: [
            '--file-selection',
            '--save',
            '--confirm-overwrite',
            `--filename=${question.path}`,
          ],
        },
        { program: 'kdialog', args: ['--getsavefilename', question.path] },
      ]
    : [
        {
          program: 'zenity',
          args: ['--file-selection', '--directory', `--title=${question.title}`],
        },
        { program: 'kdialog', args: ['--title', question.title, '--getexistingdirectory', '.'] },
      ];
}

/** The chosen path, null when cancelled, undefined when the computer has no such program. */
function run({ program, args, env }: Command): Promise<string | null | undefined> {
  return new Promise((resolve, reject) => {
    const options = { env: { ...process.env, ...env }, windowsHide: true };
    execFile(program, args, options, (error, answer, complaint) => {
      const path = answer.replace(/\r?\n$/, '');
      if (!error) resolve(path || null);
      else if (error.code === 'ENOENT') resolve(undefined);
      // Cancelling ends these programs with 1, as does a screen that they can't reach.
      else if (Number(error.code) === 1 && !/display/i.test(complaint)) resolve(null);
      else
        reject(new Error(`The dialog could not be opened: ${complaint.trim() || error.message}`));
    });
  });
}

/** Asks the person at the till; undefined when this computer has no program that could. */
export async function askSystem(question: Question): Promise<string | null | undefined> {
  if (process.platform === 'win32') return run(windowsCommand(question));
  if (process.platform === 'darwin') return run(macCommand(question));
  for (const command of linuxCommands(question)) {
    const answer = await run(command);
    if (answer !== undefined) return answer;
  }
  return undefined;
}
