import { useEffect } from 'react';
import { useBucketVersioning, useVersionHistory } from '../../bucket-settings/index.ts';
import { useSteady } from '../../hooks/useSteady.ts';
import { useToast } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';

const needs =
  'Time Travel needs version history. Enable versioning first. Past changes cannot be reconstructed.';

/** Whether a bucket has past versions, as far as is known. For one that never kept any, the setting for that opens. */
export function useHistoryOrSetting({
  bucketName,
  openTool,
}: Pick<ToolDialogProps, 'bucketName' | 'openTool'>): boolean {
  const { push } = useToast();
  const isOff = useVersionHistory(bucketName) === 'off';
  // Versioning may have been turned on since.
  const { isFetching } = useBucketVersioning(bucketName);
  const { leadOn } = useSteady({
    leadOn() {
      push({ title: 'Versioning is off', message: needs, duration: 10_000 });
      openTool('bucket-settings', { bucketName, tab: 'versioning' });
    },
  });
  useEffect(() => {
    if (isOff && !isFetching) leadOn();
  }, [isOff, isFetching, leadOn]);
  return !isOff;
}
