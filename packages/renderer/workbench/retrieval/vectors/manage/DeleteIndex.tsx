/*
 * Asks for confirmation before an index is deleted, with the number of its vectors and the
 * knowledge bases that use it. Two readings fill the dialog while the user types the name, and the
 * button waits for both to end and for the name to match exactly. A reading that fails does not
 * block the deletion; the dialog says instead what is not known.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { useState } from 'react';
import { useSettingChange } from '../../../../bucket-settings/index.ts';
import { explainFailure } from '../../../../failures/index.ts';
import { ConfirmDialog, InlineNotice, TextField } from '../../../../ui/index.ts';
import { useIndexUsers } from '../../knowledge-bases/useKnowledgeBases.ts';
import { describeVectorCount } from '../IndexFacts.tsx';
import { useIndexStats } from '../useIndexes.ts';
import { useDeleteIndex } from './useIndexChanges.ts';

interface Props {
  index: IndexAddress;
  onClose: () => void;
}

/** Deletes an index once the user has seen what is lost, and has typed its name. */
export function DeleteIndex({ index, onClose }: Props) {
  const { indexName } = index;
  const [typed, setTyped] = useState('');
  // With no stale time, a count from the cache is read again when the dialog opens, so the user
  // agrees to the loss as it is now.
  const stats = useIndexStats(index, { staleTime: 0 });
  const users = useIndexUsers(index);
  const remove = useDeleteIndex();
  const deleting = useSettingChange(
    async () => {
      // The dialog closes only after the deletion has succeeded. A failure leaves it open, with
      // the problem shown at its end.
      await remove(index);
      onClose();
      return { title: 'Deleted', message: `Index '${indexName}' deleted` };
    },
    { permission: 's3vectors:DeleteIndex' },
  );
  // isFetching also covers a new reading over an older count, which must not be shown as the
  // current one. For the knowledge bases it is enough that there is an answer, so isPending will
  // do.
  const isReading = stats.isFetching || users.isPending;
  return (
    <ConfirmDialog
      open
      onOpenChange={onClose}
      title={`Delete "${indexName}"?`}
      description={
        <p>
          {isReading
            ? 'Looking at what would be lost…'
            : `${stats.isSuccess ? describeLoss(describeVectorCount(stats.data)) : 'How many vectors it has could not be read. They are all deleted for good.'} No index comes back.`}
        </p>
      }
      confirmLabel="Delete"
      pendingLabel="Deleting..."
      isPending={deleting.isPending}
      confirmDisabled={isReading || typed !== indexName}
      onConfirm={deleting.run}
    >
      {users.isSuccess && users.data.length > 0 && (
        <InlineNotice
          variant="danger"
          title={`${users.data.map(({ name }) => visibleName(name)).join(', ')} would find nothing any more`}
        >
          A knowledge base keeps in this index what it has learned.
        </InlineNotice>
      )}
      {users.isError && (
        <InlineNotice variant="warning" title="Whether a knowledge base needs it is not known">
          {explainFailure(users.error, undefined, 'bedrock:GetKnowledgeBase')}
        </InlineNotice>
      )}
      <TextField label={`Type ${indexName} to confirm`} value={typed} onChange={setTyped} />
      {deleting.problem && <InlineNotice variant="danger">{deleting.problem}</InlineNotice>}
    </ConfirmDialog>
  );
}

/**
 * The comparison depends on the exact wording of describeVectorCount, so the two have to change
 * together. The count "12 vectors" gives "It has 12 vectors. They are deleted for good.", and
 * undefined stands for a count that the user may not see.
 */
const describeLoss = (count: string | undefined) =>
  count === '0 vectors'
    ? 'It has no vectors.'
    : `It has ${count ?? 'vectors that you may not count'}. They are deleted for good.`;
