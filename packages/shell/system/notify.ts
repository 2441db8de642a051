/*
 * Turns a notification into a system command on macOS and Windows, and into a call over the
 * message bus on any other platform. The way is chosen once, when the notifier is created. Each
 * call then waits for the outcome and reduces a failure to a warning, so callers need not handle
 * one.
 */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { DesktopNotification } from './desktopNotification.ts';
import { createBusNotifier } from './notifyOverBus.ts';

/** Shows something beside the window, for a user who looks elsewhere. Where the system cannot, nothing happens. */
export type Notify = (notification: DesktopNotification) => Promise<void>;

/** How the system is asked for it. The texts are never part of a script. */
interface Command {
  program: string;
  args: string[];
  /**
   * Added to this process's own variables, and wins over those of the same name.
   */
  environment?: Record<string, string>;
}

export interface NotifierOptions {
  /** The program's name. */
  name: string;
  platform?: NodeJS.Platform;
  /**
   * Used only where the platform has a command; the bus notifier does not go through it.
   */
  run?(command: Command): Promise<unknown>;
}

export function createNotifier({
  name,
  platform = process.platform,
  run = runHidden,
}: NotifierOptions): Notify {
  const command = commands[platform];
  const show = command
    ? (notification: DesktopNotification) => run(command(notification))
    : createBusNotifier(name);
  return async (notification) => {
    try {
      // Awaited inside the `try`, as a promise merely returned would carry its rejection past the
      // `catch`.
      await show(notification);
    } catch (error) {
      console.warn('[notify] The system showed no notification', error);
    }
  };
}

/**
 * `execFile` starts no shell, so the arguments arrive unchanged. A given `env` replaces the whole
 * environment, hence the spread of the present one. After 20 seconds the program is killed, which
 * counts as a failure.
 */
const runHidden = ({ program, args, environment }: Command) =>
  promisify(execFile)(program, args, {
    env: { ...process.env, ...environment },
    windowsHide: true,
    timeout: 20_000,
  });

/**
 * The three script lines become three `-e` pairs. What follows them reaches `on run` as the list
 * `texts`, so the title must come first and the body second, as the items in the script are
 * numbered.
 */
const onMacOS = ({ title, body }: DesktopNotification): Command => ({
  program: '/usr/bin/osascript',
  args: [
    ...[
      'on run texts',
      'display notification (item 2 of texts) with title (item 1 of texts)',
      'end run',
    ].flatMap((line) => ['-e', line]),
    title,
    body,
  ],
});

/** Only programs of the start menu may show any, and PowerShell is one. */
const toast = `
$null = [Windows.UI.Notifications.ToastNotificationManager, Windows.UI.Notifications, ContentType = WindowsRuntime]
$null = [Windows.Data.Xml.Dom.XmlDocument, Windows.Data.Xml.Dom, ContentType = WindowsRuntime]
$texts = $env:NOTIFICATION_TITLE, $env:NOTIFICATION_BODY | ForEach-Object { '<text>' + [Security.SecurityElement]::Escape($_) + '</text>' }
$sound = '<audio silent=''' + $env:NOTIFICATION_SILENT + '''/>'
$xml = New-Object Windows.Data.Xml.Dom.XmlDocument
$xml.LoadXml('<toast><visual><binding template=''ToastGeneric''>' + (-join $texts) + '</binding></visual>' + $sound + '</toast>')
$program = '{1AC14E77-02E7-4E5D-B744-2EB1AE5198B7}\\WindowsPowerShell\\v1.0\\powershell.exe'
[Windows.UI.Notifications.ToastNotificationManager]::CreateToastNotifier($program).Show([Windows.UI.Notifications.ToastNotification]::new($xml))
`;

/**
 * The script stays the same for every notification and reads the values from these variables, so
 * their names must match those in `toast`. `isSilent` becomes the text `true` or `false`, which
 * the script puts into the `silent` attribute.
 */
const onWindows = ({ title, body, isSilent = false }: DesktopNotification): Command => ({
  program: `${process.env.SystemRoot ?? 'C:\\Windows'}\\System32\\WindowsPowerShell\\v1.0\\powershell.exe`,
  args: ['-NoProfile', '-NonInteractive', '-Command', toast],
  environment: { NOTIFICATION_TITLE: title, NOTIFICATION_BODY: body, NOTIFICATION_SILENT: String(isSilent) },
});

/**
 * A platform without an entry here gets the bus notifier.
 */
const commands: Partial<Record<NodeJS.Platform, (notification: DesktopNotification) => Command>> = {
  darwin: onMacOS,
  win32: onWindows,
};
