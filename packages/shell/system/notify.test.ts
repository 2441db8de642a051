/*
 * Checks which command a notification becomes on macOS and Windows, with a mock in place of the
 * real run, so nothing is shown.
 */
import { expect, test, vi } from 'vitest';
import { createNotifier, type NotifierOptions } from './notify.ts';

type Run = NonNullable<NotifierOptions['run']>;

const title = '“$(id)” & <b>';
const body = "C:\\new <a> & 'b'\n; exit";

/** Shows it on a platform, and answers what was run there. */
async function commandOn(platform: NodeJS.Platform) {
  const run = vi.fn<Run>(async () => {});
  await createNotifier({ name: 'Corvane', platform, run })({ title, body });
  return run.mock.lastCall![0];
}

test('the texts reach the system as they are, and are never part of a script', async () => {
  const mac = await commandOn('darwin');
  expect(mac.args.slice(-2)).toEqual([title, body]);
  // What comes before the last two arguments is the script, so a piece of the texts found there
  // would have been spliced in.
  expect(mac.args.slice(0, -2).join()).not.toMatch(/\$|C:/);

  const windows = await commandOn('win32');
  expect(windows.environment).toMatchObject({ NOTIFICATION_TITLE: title, NOTIFICATION_BODY: body });
  // The PowerShell script has dollar signs of its own, so this looks for the title's `$(id`.
  expect(windows.args.join()).not.toMatch(/\$\(id|C:/);
});

test('a system without notifications fails nobody', async () => {
  const run = () => Promise.reject(new Error('not found'));
  await createNotifier({ name: 'Corvane', platform: 'darwin', run })({ title, body });
});
