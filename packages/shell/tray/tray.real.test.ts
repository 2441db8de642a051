/*
 * Runs a `Tray` against a desktop started for each test, and compares what that desktop's panel
 * holds with what the tray reports through `isShown` and `changed`. The desktop has to be started
 * first, since `trayOn` puts its environment into the process before making the tray. The panel
 * follows a call only after a while, so most results are polled for.
 */
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { startDesktop } from '../../../test/support/desktop.ts';
import { Tray } from './tray.ts';
import type { TrayView } from './trayView.ts';

const icon = join(import.meta.dirname, '..', '..', '..', 'resources', 'logo.ico');

/** The tray of a program that runs on that desktop, and what its user has clicked. */
function trayOn(env: Record<string, string>) {
  for (const [name, value] of Object.entries(env)) vi.stubEnv(name, value);
  onTestFinished(() => void vi.unstubAllEnvs());
  const tray = new Tray({ name: 'Corvane', icon });
  onTestFinished(() => tray.remove());
  const clicked: string[] = [];
  const view = (status: string): TrayView => ({
    tooltip: `Corvane: ${status}`,
    menu: [[{ label: 'Show', onClick: () => clicked.push('Show') }], [{ label: status }]],
    onClick: () => clicked.push('icon'),
  });
  return { tray, clicked, view };
}

it('shows the icon with its menu in the panel, and hears what the user chooses', async () => {
  await using desktop = await startDesktop();
  const { tray, clicked, view } = trayOn(desktop.env);
  tray.show(view('my_files'));
  await expect.poll(() => tray.isShown).toBe(true);
  const shown = await desktop.icon();
  // The status has no `onClick` and comes out greyed, in parentheses. Its underscore is doubled
  // because a single one would mark an access key in the menu.
  expect(shown).toMatchObject({ tooltip: 'Corvane: my_files', menu: ['Show', '---', '(my__files)'] });
  expect([...shown!.pictures.keys()]).toEqual([16, 22, 24, 32, 48, 64]);
  // The corner lets the panel through, the middle of the left edge is teal, and the ring is white.
  const pixels = shown!.pictures.get(32)!;
  // Four bytes a pixel, row by row, alpha first: `at(1, 16)` starts at byte (16 * 32 + 1) * 4 =
  // 2052.
  const at = (x: number, y: number) => pixels.subarray((y * 32 + x) * 4).toString('hex', 0, 4);
  expect([at(0, 0), at(1, 16), at(6, 16)]).toEqual(['00000000', 'ff0d6670', 'ffffffff']);

  tray.show(view('Idle'));
  await expect
    .poll(() => desktop.icon())
    .toMatchObject({ tooltip: 'Corvane: Idle', menu: ['Show', '---', '(Idle)'] });
  await desktop.choose('Idle');
  await desktop.choose('Show');
  await desktop.clickIcon();
  expect(clicked).toEqual(['Show', 'icon']);
  tray.remove();
  expect(tray.isShown).toBe(false);
  await expect.poll(() => desktop.icon()).toBeUndefined();
});

it('finds a panel that comes later, and misses it only when it stays away from a screen in use', async () => {
  await using desktop = await startDesktop({ hasPanel: false });
  const { tray, view } = trayOn(desktop.env);
  const changes: boolean[] = [];
  tray.on('changed', (isShown) => changes.push(isShown));
  tray.show(view('Idle'));
  await desktop.startPanel();
  await expect.poll(() => changes).toEqual([true]);

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // Spied on only now, as faking the timers would replace an earlier spy.
  const timers = vi.spyOn(globalThis, 'setTimeout');
  /** The tray has heard of all that was done, and waits for a panel. */
  const isWaiting = () => expect.poll(() => timers.mock.lastCall?.[1]).toBe(10_000);
  const pass = async (seconds: number) => {
    await isWaiting();
    // Forgets the timer just seen, so that the next `isWaiting` holds only once a new one is set.
    timers.mockClear();
    await vi.advanceTimersByTimeAsync(seconds * 1000);
  };
  await desktop.endPanel();
  // One second short of the limit: the returning panel cancels the timer, and no `false` is
  // reported.
  await pass(9);
  await desktop.startPanel();
  await expect.poll(() => desktop.icon()).toMatchObject({ tooltip: 'Corvane: Idle' });
  desktop.isLocked = true;
  await desktop.endPanel();
  // Each time the 10 seconds run out, the locked screen makes the tray look again and set another
  // timer.
  await pass(10);
  await pass(10);
  await isWaiting();
  expect(changes).toEqual([true]);
  desktop.isLocked = false;
  await pass(10);
  await expect.poll(() => changes).toEqual([true, false]);
});

it('can be taken away before it is there, without a word in the log', async () => {
  const warned = vi.spyOn(console, 'warn');
  await using desktop = await startDesktop();
  const { tray, view } = trayOn(desktop.env);
  // Each round lets one more turn of the event loop pass, 0 to 29, so that `remove` meets the
  // start at different stages.
  for (let turns = 0; turns < 30; turns++) {
    tray.show(view(`${turns}`));
    for (let turn = 0; turn < turns; turn++) await new Promise(setImmediate);
    tray.remove();
  }
  tray.show(view('Idle'));
  await expect.poll(() => desktop.icon()).toMatchObject({ tooltip: 'Corvane: Idle' });
  expect(warned).not.toHaveBeenCalled();
});
