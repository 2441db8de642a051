import type { SetupReport } from '@corvane/bridge/mounted-drive/setup.ts';
import { useEffect, useState } from 'react';
import { useSingleFlight } from '../../requests/index.ts';

/** What this computer has for drives, looked up anew for each user of this and on demand. */
export function useVirtualDrivePrerequisites() {
  const [setup, setSetup] = useState<SetupReport>();
  const check = useSingleFlight(async () => {
    const found = await api.virtualDrivePrerequisites().catch(() => undefined);
    setSetup(found?.setup);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: once.
  useEffect(() => void check.run(), []);
  return { setup, checking: check.isPending, recheck: () => void check.run() };
}
