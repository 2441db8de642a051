import { lazy, Suspense, useEffect, useState } from 'react';
import { connectionKey, useConnectionKey } from '../connections/index.ts';
import { freshToken, subscribeWindowEvent } from '../window/index.ts';
import type { ReportRequest } from './reportRequest.ts';

const MoneyLeaksDialog = lazy(async () => ({
  default: (await import('./MoneyLeaksDialog.tsx')).MoneyLeaksDialog,
}));

/** Opens the money-leaks report when any part of the window asks for it. Mounted once. */
export function MoneyLeaksHost() {
  const { connection } = useConnectionKey();
  const [opening, setOpening] = useState<ReportRequest & { connection: string; isOpen: boolean }>();
  useEffect(
    () =>
      subscribeWindowEvent('mirelo:open-money-leaks', ({ bucket, startWithReview = false }) =>
        setOpening({
          token: freshToken(),
          bucket: bucket || undefined,
          startWithReview,
          connection: connectionKey(),
          isOpen: true,
        }),
      ),
    [],
  );
  // Another account has another report, and who comes back gets a new one.
  if (opening && opening.connection !== connection) setOpening(undefined);
  if (opening?.connection !== connection) return null;
  return (
    <Suspense>
      <MoneyLeaksDialog
        request={opening}
        isOpen={opening.isOpen}
        onOpenChange={(isOpen) => setOpening({ ...opening, isOpen })}
      />
    </Suspense>
  );
}
