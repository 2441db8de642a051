import type { DriveStatus } from '@corvane/bridge/mounted-drive/drives.ts';
import type { PrerequisiteStatus } from '@corvane/bridge/mounted-drive/setup.ts';
import { useCallback, useEffect, useState } from 'react';

/** In milliseconds. */
const pace = { busy: 1500, idle: 10_000 };

/** The drives of this computer and what they need, for as long as a screen shows them. */
export function useDriveStatus(isUnmounting: boolean) {
  const [prerequisites, setPrerequisites] = useState<PrerequisiteStatus>();
  const [status, setStatus] = useState<DriveStatus>();
  const [isLoading, setLoading] = useState(true);

  const reload = useCallback(async () => {
    setLoading(true);
    try {
      const [needed, now] = await Promise.all([api.virtualDrivePrerequisites(), api.virtualDriveStatus({})]);
      setPrerequisites(needed);
      setStatus(now);
    } catch {
      // What was shown before stays.
    } finally {
      setLoading(false);
    }
  }, []);
  useEffect(() => void reload(), [reload]);

  const follow = useCallback(async (skipCaches: boolean) => {
    const now = await api.virtualDriveStatus(skipCaches ? { skipCaches } : {}).catch(() => undefined);
    if (now) setStatus((before) => ({ ...(before?.caches && { caches: before.caches }), ...now }));
  }, []);
  useEffect(() => api.onVirtualDriveEvent(() => void follow(false)), [follow]);

  const mounts = status?.mounts ?? [];
  const isBusy =
    isUnmounting ||
    mounts.some(({ pendingUploads }) => pendingUploads > 0) ||
    status?.pins.some((pin) => pin.status === 'syncing');
  const interval = isBusy ? pace.busy : mounts.length > 0 ? pace.idle : undefined;
  useEffect(() => {
    if (!interval) return;
    // The sizes of caches take long to find out, and change little.
    const timer = setInterval(() => void follow(true), interval);
    return () => clearInterval(timer);
  }, [interval, follow]);

  return { prerequisites, status, isLoading, reload };
}
