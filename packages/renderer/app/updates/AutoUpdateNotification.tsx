/*
 * Turns the update events of the main process into toasts and one lasting notice. An effect
 * subscribes to the events; each toast tells of one moment, while `isReady` and `progress` hold
 * what the notice shows: the install button, the progress bar or nothing. The button asks the main
 * process to quit and install, and a refusal or failure comes back as another toast.
 */
import {
  type Release,
  type UpdateFailure,
  type UpdateProgress,
  type UpdateRefusal,
  updateEvents,
} from '@corvane/bridge/app/updates.ts';
import type { EventDeclaration } from '@corvane/bridge/declare.ts';
import { useEffect, useState } from 'react';
import { Button, LastingNotice, Progress, useToast } from '../../ui/index.ts';

const readyFor = 10_000;

/** Tells of updates of the program: how far one has come, and once it is there, the way to install it. */
export function AutoUpdateNotification() {
  const { push } = useToast();
  const [isReady, setIsReady] = useState(false);
  const [progress, setProgress] = useState<UpdateProgress>();

  useEffect(() => {
    // Both states change together. Without the reset, the last percentage would show again as soon
    // as `isReady` turns false, as after an error.
    const change = (ready: boolean) => {
      setIsReady(ready);
      setProgress(undefined);
    };
    const ends = [
      listen(updateEvents.available, ({ version }: Release) => {
        push({ title: 'Update Available', message: `Version ${version} is available. Downloading...` });
        change(false);
      }),
      listen(updateEvents.notAvailable, () => console.log('[AutoUpdateNotification] No update available.')),
      listen(updateEvents.progress, setProgress),
      listen(updateEvents.downloaded, ({ version }: Release) => {
        push({
          variant: 'success',
          title: 'Update Downloaded',
          message: `Version ${version} is ready. Restart to install.`,
          duration: readyFor,
        });
        change(true);
      }),
      listen(updateEvents.failed, ({ message }: UpdateFailure) => {
        push({
          variant: 'error',
          title: 'Update Error',
          message: message || 'An error occurred during the update process.',
        });
        change(false);
      }),
    ];
    // Each `listen` has returned the function that ends its subscription. Without these calls a
    // remount would tell every event twice.
    return () => {
      for (const end of ends) end();
    };
  }, [push]);

  const install = async () => {
    const title = 'Update not installed';
    try {
      const refusal = await api.autoUpdateQuitAndInstall();
      // An answer means that the installation was refused; none means that there is nothing to
      // tell. `isReady` stays as it is, so the button remains for another try.
      if (refusal) push({ variant: 'warning', title, message: adviceFor(refusal) });
    } catch {
      push({
        variant: 'error',
        title,
        message: 'Could not start the update. Your work has not been stopped; retry when ready.',
      });
    }
  };

  if (isReady)
    return (
      <LastingNotice>
        <div className="flex flex-wrap items-center justify-between gap-2">
          Update ready to install.
          <Button variant="outline" size="sm" onClick={install}>
            Restart &amp; Install
          </Button>
        </div>
      </LastingNotice>
    );
  // A ready update has been dealt with above, so progress that arrives after it is not shown.
  if (!progress) return null;
  return (
    <LastingNotice>
      <p>
        Downloading update: {/* It is said once, not again with each step. */}
        <span aria-live="off">{progress.percent.toFixed(1)}%</span>
      </p>
      <Progress value={progress.percent} aria-label="Update download progress" className="mt-2" />
    </LastingNotice>
  );
}

function listen<Payload>({ channel }: EventDeclaration<Payload>, callback: (payload: Payload) => void) {
  return api.onAutoUpdateEvent(channel, callback);
}

function adviceFor({ reason, error }: UpdateRefusal): string {
  // The refusal's own text goes before the advice for its reason, so "active-operations" with an
  // error shows that error, while "dev-mode" without one gets the general sentence at the end.
  if (error) return error;
  if (reason === 'microsoft-store') return 'Install updates through Microsoft Store.';
  if (reason === 'portable-copy')
    return 'Update this portable copy through its package manager or replace its folder.';
  return 'The update could not start. Check its status and retry when ready.';
}
