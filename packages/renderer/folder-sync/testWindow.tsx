/*
 * Prepares and drives folder sync in a browser test. `startSampleSync` comes first, as it installs
 * the answers and the signed-in account; `showFolderSync` then renders the hosts and opens the
 * dialog. Subscriptions made by the rendered window land in the shared `listeners`, through which
 * `tell` delivers events, so an event can be told only after something has subscribed to it.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../connections/index.ts';
import { answerApi, inWindow, review } from '../testing/index.ts';
import { QuestionHost } from '../ui/index.ts';
import { sendWindowEvent } from '../window/index.ts';
import { FolderSyncHost, FolderSyncSummary, SyncStatusHost } from './index.ts';
import { SampleSync } from './sampleSync.ts';

/**
 * Locators search when they are used, so these can be defined before a dialog exists.
 */
export const dialog = page.getByRole('dialog', { name: 'Folder Sync' });
export const button = (name: string) => dialog.getByRole('button', { name, exact: true });
export const field = (name: string) => dialog.getByLabelText(name, { exact: true });
export const card = (name: string) => dialog.getByRole('listitem', { name, exact: true });

type Events = 'Progress' | 'Error' | 'PullProblems' | 'ProfilesChanged' | 'GlobalProgress' | 'FileQueue';
type Listener<Name extends Events> = Parameters<Api[`onFolderSync${Name}`]>[0];

let listeners: { [Name in Events]?: Listener<Name> } = {};

/** Tells the window what the main process would. */
export function tell<Name extends Events>(name: Name, payload: Parameters<Listener<Name>>[0]): void {
  // The compiler cannot pair a generic name's listener with its payload, hence the cast; the
  // signature has already tied the two together.
  (listeners[name] as (payload: unknown) => void)(payload);
}

/** Has somebody signed in, whose folder sync answers the running test as the sample says. */
export function startSampleSync(): SampleSync {
  const sync = new SampleSync();
  // Listeners of the test before must not receive what this one tells.
  listeners = {};
  credentialsStore.setState({ accessKeyId: 'AKIA1', region: 'eu-west-1', buckets: ['photos'] });
  review.mockReset().mockResolvedValue(true);
  const listen = (name: Events) => ({
    // One listener is kept for each event, so a later subscription replaces the earlier one.
    // Ending a subscription leaves it in place until the next start.
    [`onFolderSync${name}`]: (listener: never) => {
      listeners[name] = listener;
      return () => {};
    },
  });
  answerApi({
    ...sync.api,
    ...listen('Progress'),
    ...listen('Error'),
    ...listen('PullProblems'),
    ...listen('ProfilesChanged'),
    ...listen('GlobalProgress'),
    ...listen('FileQueue'),
  });
  return sync;
}

/** Shows all of folder sync, and opens its dialog, for a new profile if a place is given. */
export async function showFolderSync(place?: { bucket: string; prefix: string }): Promise<void> {
  await render(
    inWindow(
      <>
        <SyncStatusHost />
        <FolderSyncSummary />
        <FolderSyncHost shown={{ bucket: '', prefix: '' }} />
        <QuestionHost />
      </>,
    ),
  );
  // Sent only after the render was awaited, as a window event is lost on whoever is not listening
  // yet.
  sendWindowEvent('mirelo:open-folder-sync', place);
}
