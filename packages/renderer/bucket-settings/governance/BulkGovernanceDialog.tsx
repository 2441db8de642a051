/*
 * Holds the state of a bulk change and switches between two views: the editor, and the outcome
 * once a run has left one. The selected objects are inspected, the editor turns the draft into a
 * change, and the run applies it to what was inspected. Trying again clears the outcome, narrows
 * the selection to the given keys and begins a new round of inspection, while the draft stays as
 * it was.
 */
import { useState } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import { InlineNotice } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { BulkDialog } from '../bulk/BulkDialog.tsx';
import { BulkOutcomeView } from '../bulk/BulkOutcomeView.tsx';
import { GovernanceEditor } from './GovernanceEditor.tsx';
import { initialForm } from './governanceForm.ts';
import { useGovernanceRun } from './useGovernanceRun.ts';
import { useInspection } from './useInspection.ts';

type Props = Pick<
  ToolDialogProps,
  'isOpen' | 'onOpenChange' | 'bucketName' | 'items' | 'hiddenCount' | 'requestedAt' | 'openTool'
>;

/** Changes the metadata, the legal hold or the retention of many objects, as they were when it opened. */
export function BulkGovernanceDialog(props: Props) {
  const { isOpen, onOpenChange, bucketName, items, hiddenCount, requestedAt } = props;
  const close = () => onOpenChange(false);
  // `items` is only the starting value, so a later change of that prop does not alter the
  // selection. Round and objects are set together, so that no inspection pairs a new round with
  // the old objects.
  const [{ round, objects }, setRound] = useState({ round: 1, objects: items });
  const inspection = useInspection({ bucketName, objects, requestedAt, round }, isOpen);
  // Kept here because the editor is unmounted while an outcome is shown. `isKept` below compares
  // the form by identity, so an edit that was undone by hand still counts.
  const [draft, setDraft] = useState({ form: initialForm, isSubmitted: false });
  const { outcome, clearOutcome, ...run } = useGovernanceRun(props, close);

  const failed = outcome?.failed ?? [];
  // Objects with TagsNotKept were written, so they are not offered for another try. With a
  // `successCount` of 2 and one failure of each kind, `left` has one object, `lossy` is 1, and 3
  // are shown as changed.
  const left = failed.filter(({ code }) => code !== 'TagsNotKept');
  const lossy = failed.length - left.length;
  const tryAgain = (keys: ReadonlySet<string>) => {
    clearOutcome();
    // Somebody else may have written them.
    setRound({ round: round + 1, objects: objects.filter(({ key }) => keys.has(key)) });
  };

  return (
    <BulkDialog
      isOpen={isOpen}
      onOpenChange={onOpenChange}
      title="Bulk metadata & retention"
      description={`Review conditional changes across ${formatCount(objects.length)} selected object(s).`}
      hiddenCount={hiddenCount}
      isPending={run.isPending}
      progress={run.done === undefined ? undefined : { done: run.done, total: objects.length }}
      isKept={draft.form !== initialForm}
    >
      {outcome ? (
        <BulkOutcomeView
          counts={[
            { label: 'Changed', count: outcome.successCount + lossy, tone: 'success' },
            { label: 'Not changed', count: left.length, tone: 'danger' },
          ]}
          failed={failed}
          left={left}
          onTryAgain={tryAgain}
          onClose={close}
        >
          {lossy > 0 && (
            <InlineNotice variant="warning" title={`${formatCount(lossy)} changed with a loss`}>
              Objects with the code TagsNotKept have their new metadata, but have lost tags or access rights.
            </InlineNotice>
          )}
        </BulkOutcomeView>
      ) : (
        <GovernanceEditor
          inspection={inspection}
          items={objects}
          draft={draft}
          onDraft={setDraft}
          run={run}
          onCancel={close}
        />
      )}
    </BulkDialog>
  );
}
