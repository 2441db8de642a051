import { useSettingChange } from '../../bucket-settings/index.ts';
import { failureTitle } from '../../describeFailure.ts';
import type { ToastRequest } from '../../ui/index.ts';

interface Refusal {
  /** Heads the notice when the change was refused. */
  title: string;
  /** What the sign-in needs, as in "s3:PutBucketPolicy". */
  permission: string;
}

/** Changes who may reach a bucket, as `useSettingChange` does. */
export function useAccessChange<Args extends unknown[]>(
  change: (...args: Args) => Promise<ToastRequest | undefined>,
  { title, permission }: Refusal,
) {
  return useSettingChange(change, (error) => failureTitle(error, title), permission);
}
