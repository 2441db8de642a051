import { useEffect } from 'react';
import { useVersionHistory } from '../../bucket-settings/index.ts';
import { useToast } from '../../ui/index.ts';
import { useSteady } from '../../useSteady.ts';
import type { ToolDialogProps } from '../../window/index.ts';

/**
 * Whether a dialog can show past versions of a bucket, as far as is known. For one that never kept any it says what the user
 * `needs`, and opens the setting for that in its place.
 */
export function useHistoryOrSetting(
  { bucketName, openTool }: Pick<ToolDialogProps, 'bucketName' | 'openTool'>,
  needs: string,
): boolean {
  const { push } = useToast();
  const isOff = useVersionHistory(bucketName) === 'off';
  const { leadOn } = useSteady({
    leadOn() {
      push({ title: 'Versioning is off', message: needs, duration: 10_000 });
      openTool('bucket-settings', { bucketName, tab: 'versioning' });
    },
  });
  useEffect(() => {
    if (isOff) leadOn();
  }, [isOff, leadOn]);
  return !isOff;
}
