/*
 * Drives TrayService through its public methods against a tray that merely remembers the last view
 * it was given. The tests read that view back as a flat list of texts, and check which
 * combinations of syncing, waiting and left work bring the icon up, change its status or take it
 * away.
 */
import type { TrayView } from '@corvane/shell/tray/trayView.ts';
import { expect, it, vi } from 'vitest';
import { TrayService } from './trayService.ts';

/** A program with a tray, and what that shows. */
function program() {
  let view: TrayView | undefined;
  const notify = vi.fn(async () => {});
  const returnTo = vi.fn();
  // As this stays true, the service calls remove each time it has no reason for an icon, even
  // before the first show; `view` alone tells whether there is one.
  const tray = {
    isShown: true,
    on: vi.fn(),
    show(next: TrayView) {
      view = next;
    },
    remove() {
      view = undefined;
    },
  };
  const service = new TrayService({ tray, notify, showMainWindow() {}, returnTo, quit() {} });
  // Undefined without an icon, otherwise the tooltip followed by the labels of all menu groups in
  // order. Where one group ends and the next begins is lost.
  const shown = () => view && [view.tooltip, ...view.menu.flat().map(({ label }) => label)];
  return {
    service,
    notify,
    returnTo,
    shown,
    // Throws when the label is absent or has no action, so a wrong menu fails the test here.
    click: (label: string) => view!.menu.flat().find((item) => item.label === label)!.onClick!(),
  };
}

/**
 * Holds just the two counts that the service subtracts; the cast stands in for the other fields.
 */
const progress = (totalFiles: number, completedFiles: number) => ({ totalFiles, completedFiles }) as never;

it.each([
  [progress(10, 9), 'Syncing 1 file…'],
  [progress(10, 7), 'Syncing 3 files…'],
  [progress(10, 10), 'Idle'],
  [progress(0, 0), 'Idle'],
  [null, 'Idle'],
])(
  'has an icon only while folders sync by themselves, which says how far they are: %j',
  (reported, status) => {
    const { service, shown } = program();
    // Progress that arrives without an icon is kept, and shows once auto-sync is switched on: 10
    // files less 7 done gives “Syncing 3 files…”.
    service.showSyncProgress(reported);
    expect(shown()).toBeUndefined();
    service.setHasAutoSyncProfiles(true);
    const tooltip = status === 'Idle' ? 'Corvane' : `Corvane — ${status}`;
    expect(shown()).toEqual([tooltip, 'Show Corvane', status, 'Quit Corvane']);
    service.showSyncProgress(progress(2, 0));
    expect(shown()).toContain('Syncing 2 files…');
    service.setHasAutoSyncProfiles(false);
    expect(shown()).toBeUndefined();
  },
);

it('says what waits for the user for as long as it does, also while files are synced', () => {
  const { service, shown } = program();
  service.showWaiting('2 conflicts to decide');
  service.setHasAutoSyncProfiles(true);
  expect(shown()).toEqual([
    'Corvane — 2 conflicts to decide',
    'Show Corvane',
    '2 conflicts to decide',
    'Quit Corvane',
  ]);
  // Progress comes before what waits, and an empty part is dropped together with its separator.
  service.showSyncProgress(progress(3, 0));
  expect(shown()).toContain('Syncing 3 files… · 2 conflicts to decide');
  service.showWaiting('');
  expect(shown()).toContain('Syncing 3 files…');
  service.showSyncProgress(null);
  expect(shown()).toEqual(['Corvane', 'Show Corvane', 'Idle', 'Quit Corvane']);
});

it('tells once that the program still runs, and anew after folders have stopped syncing by themselves', () => {
  const { service, notify } = program();
  service.setHasAutoSyncProfiles(true);
  service.notifyHiddenToTray();
  service.notifyHiddenToTray();
  // Setting the same value again returns early, so it does not make the service forget that it has
  // told the user.
  service.setHasAutoSyncProfiles(true);
  service.notifyHiddenToTray();
  expect(notify).toHaveBeenCalledOnce();
  service.setHasAutoSyncProfiles(false);
  service.setHasAutoSyncProfiles(true);
  service.notifyHiddenToTray();
  expect(notify).toHaveBeenCalledTimes(2);
});

it('stays while folders wait in another account, says so, and leads there', () => {
  const { service, notify, returnTo, shown, click } = program();
  // Uploads left in another account do not bring up the icon by themselves; synced folders do,
  // even with auto-sync off.
  const uploads = { profileName: 'work', endpoint: 'aws', counts: { uploads: 1 } };
  service.showLeft([uploads]);
  expect(shown()).toBeUndefined();
  const work = { ...uploads, counts: { syncedFolders: 2 } };
  service.showLeft([work]);
  const sentence = '2 synced folders of “work” wait until you are back there.';
  expect(shown()).toEqual([
    `Corvane — ${sentence}`,
    'Show Corvane',
    sentence,
    'Go to “work”',
    'Quit Corvane',
  ]);
  // With auto-sync off, the notification's text is the sentence about the left work instead of the
  // one about the background.
  service.notifyHiddenToTray();
  expect(notify).toHaveBeenCalledWith(expect.objectContaining({ body: sentence }));
  click('Go to “work”');
  expect(returnTo).toHaveBeenCalledWith(work);
  service.showLeft([]);
  expect(shown()).toBeUndefined();
});
