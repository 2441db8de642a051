/*
 * Sends notifications over a real session bus to a desktop started for the test, and follows a
 * click back to its callback.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { startDesktop } from '../../../test/support/desktop.ts';
import { createNotifier } from './notify.ts';

const notify = createNotifier({ name: 'Corvane', platform: 'linux' });
const texts = { title: '“$(id)” & <b>', body: "C:\\new <a> & 'b'\n; exit" };

test('a notification reaches the desktop as it is, and a click on it comes back', async () => {
  await using desktop = await startDesktop();
  // The notifier above connects at its first notification, not when it is created, so this address
  // still counts for it.
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', desktop.env.DBUS_SESSION_BUS_ADDRESS);
  onTestFinished(() => void vi.unstubAllEnvs());
  const clicked = vi.fn();
  await notify({ ...texts, isSilent: true, onClick: clicked });
  await notify({ title: 'Second', body: '' });
  expect(desktop.notices).toMatchObject([
    // There the body is markup.
    { title: texts.title, body: "C:\\new &lt;a&gt; &amp; 'b'\n; exit", isSilent: true },
    { title: 'Second', isSilent: false },
  ]);
  // This one has no `onClick`, so its click must call nothing: `[[]]` is a single call without
  // arguments, from the other notification.
  desktop.notices[1]!.click();
  desktop.notices[0]!.click();
  await expect.poll(() => clicked.mock.calls).toEqual([[]]);
});

test('a desktop that is gone fails nobody', async () => {
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', 'unix:path=/nowhere');
  onTestFinished(() => void vi.unstubAllEnvs());
  // A new notifier, as the one above may still hold its connection.
  await createNotifier({ name: 'Corvane', platform: 'linux' })(texts);
  expect(warned).toHaveBeenCalledOnce();
});
