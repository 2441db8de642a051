/*
 * A button that asks Bedrock to read a data source again and words the result for the user. It
 * shows as loading while the request is pending and is disabled for a read-only profile. The
 * change hook behind it marks the ingestion jobs of this source as touched, which is how the list
 * beside it learns of the new job.
 */
import type { SourceAddress } from '@corvane/bridge/workbench/knowledgeBases.ts';
import { RefreshCw } from 'lucide-react';
import { useSettingChange } from '../../../bucket-settings/index.ts';
import { Button } from '../../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../useReadOnlyProfileGuard.ts';
import { useStartIngestion } from './useKnowledgeBases.ts';

/** Has Bedrock read what has changed in a data source. The list tells how that goes. */
export function StartIngestion({ source }: { source: SourceAddress }) {
  const isReadOnly = useReadOnlyProfileGuard();
  const start = useStartIngestion();
  const starting = useSettingChange(
    async () => {
      // An ingestion that was already under way counts as a success with its own message, not as a
      // failure.
      const { wasRunning } = await start(source);
      return wasRunning
        ? { title: 'It is being read already', message: 'The ingestion that runs is shown in the list' }
        : { title: 'Ingestion started', message: 'Bedrock reads what has changed' };
    },
    { title: 'The ingestion could not begin', permission: 'bedrock:StartIngestionJob', tellsDeclined: false },
  );
  return (
    <Button
      variant="outline"
      size="sm"
      disabled={isReadOnly}
      loading={starting.isPending}
      onClick={() => starting.run()}
    >
      <RefreshCw aria-hidden />
      Read what has changed
    </Button>
  );
}
