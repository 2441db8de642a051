/*
 * Fetches the S3 bill on demand and keeps it for as long as the component that uses the hook is
 * mounted. Nothing is requested before `ask` runs, as each answer is charged for.
 */
import type { BilledContext } from '@corvane/bridge/money-leaks/report.ts';
import { useState } from 'react';
import { useSettingChange } from '../../bucket-settings/index.ts';
import { useChange } from '../../requests/index.ts';
import { buildBilledContext } from '../texts/billedContext.ts';

/** What S3 has truly cost in the last whole month, once the user has asked for it. */
export function useBilledContext() {
  const [billed, setBilled] = useState<BilledContext>();
  const readBill = useChange({
    request: () => api.costExplorer.getS3MonthlyTrend({ months: 3 }),
    reason: 'Failed to fetch S3 trend',
  });
  const { run: ask, isPending } = useSettingChange(
    async () => {
      const { months, unit } = await readBill();
      const context = buildBilledContext(months, unit);
      // Without a whole month this stays undefined, so the caller still shows its button and the
      // user can ask again. A success needs no message, since the figures appear by themselves.
      setBilled(context);
      return context
        ? undefined
        : { variant: 'info', title: 'No bill yet', message: 'Cost Explorer knows of no whole month of S3.' };
    },
    { title: 'The bill could not be read', permission: 'ce:GetCostAndUsage' },
  );
  return { billed, ask, isPending };
}
