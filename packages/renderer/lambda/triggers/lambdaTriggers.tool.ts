/*
 * Describes the entry for Lambda triggers in a folder's menu: its place, its hint and the dialog
 * that it opens.
 */
import { Zap } from 'lucide-react';
import { useEventNotifications } from '../../bucket-settings/index.ts';
import { useIsAws } from '../../connections/index.ts';
import { dataOf } from '../../requests/index.ts';
import type { Tool } from '../../window/index.ts';

/** Shows what a bucket's events start. */
export const lambdaTriggers: Tool = {
  id: 'lambda-triggers',
  on: 'folder',
  label: 'Lambda triggers',
  icon: Zap,
  menu: [3, 3],
  useOffer({ bucketName }) {
    const isAws = useIsAws();
    const reading = useEventNotifications(bucketName, { enabled: isAws, staleTime: 30_000 });
    // Zero triggers and a reading without data both give no hint, so the menu doesn't claim a
    // count of 0.
    const count = dataOf(reading)?.lambdaConfigurations.length;
    return { hint: count ? String(count) : undefined };
  },
  dialog: async () => (await import('./LambdaTriggersDialog.tsx')).LambdaTriggersDialog,
};
