/*
 * Turns events of virtual drives into toasts, from two sources: events that arrive live, and a
 * status asked for once when the effect runs. Both go through the same function, whose set of keys
 * keeps an event that comes both ways from being shown twice. The status also tells of files that
 * still wait to upload.
 */
import type { DriveEvent } from '@corvane/bridge/mounted-drive/drives.ts';
import { useEffect } from 'react';
import { useToast } from '../../ui/index.ts';

/** Says what became of mounted drives: now, and while the window was not there to hear it. */
export function useDriveNotices(): void {
  const { push } = useToast();

  useEffect(() => {
    const shown = new Set<string>();
    const show = ({ at, mountPath = '', type, message }: DriveEvent) => {
      // Two events count as one when time, mount path and type agree; the message is not compared.
      const key = `${at}|${mountPath}|${type}`;
      if (shown.has(key)) return;
      shown.add(key);
      push(
        type === 'uploads-finished'
          ? { variant: 'success', title: 'Virtual drive uploads finished', message }
          : { variant: 'warning', title: 'Virtual drive', message },
      );
    };
    let here = true;
    const catchUp = async () => {
      const { events, caches = [] } = await api.virtualDriveStatus({});
      if (!here) return;
      // Finished uploads are told of live only, not afterwards.
      const missed = events.filter(({ type }) => type !== 'uploads-finished');
      for (const event of missed.toReversed()) show(event);
      const waiting = caches.filter(({ active, pendingUploads }) => !active && pendingUploads > 0);
      const count = waiting.reduce((sum, { pendingUploads }) => sum + pendingUploads, 0);
      // One notice of a recovery among the missed events is enough to leave this one out.
      if (count === 0 || missed.some(({ type }) => type === 'recovered-after-restart')) return;
      const buckets = waiting.map(({ bucket }) => bucket).join(', ');
      push({
        variant: 'warning',
        title: 'Files waiting to upload',
        message: `${count} ${count === 1 ? 'file' : 'files'} saved to a virtual drive (${buckets}) ${count === 1 ? 'has' : 'have'} not reached S3 yet. Open that bucket's Virtual drive and choose Upload now, or mount the drive again.`,
      });
    };
    // Subscribed before the status is asked for, so that an event in between is not lost.
    const unsubscribe = api.onVirtualDriveEvent(show);
    catchUp().catch(() => {});
    return () => {
      here = false;
      unsubscribe();
    };
  }, [push]);
}
