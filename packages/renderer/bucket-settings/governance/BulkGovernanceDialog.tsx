import { useState } from 'react';
import { formatCount } from '../../formatNumbers.ts';
import {
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogHeader,
  InlineNotice,
} from '../../ui/index.ts';
import { HiddenItems, type ToolDialogProps } from '../../window/index.ts';
import { BulkOutcome } from '../bulk/BulkOutcome.tsx';
import { BulkOutcomeFooter } from '../bulk/BulkOutcomeFooter.tsx';
import { GovernanceEditor } from './GovernanceEditor.tsx';
import { initialForm } from './governanceForm.ts';
import { useGovernanceRun } from './useGovernanceRun.ts';
import { useInspection } from './useInspection.ts';

type Props = Pick<
  ToolDialogProps,
  'isOpen' | 'onOpenChange' | 'bucketName' | 'items' | 'hiddenCount' | 'requestedAt'
>;

/** Changes the metadata, the legal hold or the retention of many objects, as they were when it opened. */
export function BulkGovernanceDialog({
  isOpen,
  onOpenChange,
  bucketName,
  items,
  hiddenCount,
  requestedAt,
}: Props) {
  const close = () => onOpenChange(false);
  const [{ round, keys }, setRound] = useState(() => ({ round: 1, keys: items.map(({ key }) => key) }));
  const inspection = useInspection({ bucketName, keys, requestedAt, round }, isOpen);
  const [draft, setDraft] = useState({ form: initialForm, isSubmitted: false });
  const { outcome, clearOutcome, ...run } = useGovernanceRun(bucketName, close);
  const { isPending } = run;

  const failed = outcome?.failed ?? [];
  const left = failed.filter(({ code }) => code !== 'TagsNotKept');
  const lossy = failed.length - left.length;
  const tryAgain = () => {
    clearOutcome();
    // Somebody else may have written them.
    setRound({ round: round + 1, keys: left.map(({ key }) => key) });
  };

  return (
    <Dialog open={isOpen} onOpenChange={(next) => next || isPending || close()}>
      {/* Of one height, so that nothing moves with the tabs. */}
      <FramedDialogContent hideClose={isPending} className="h-160 max-w-2xl">
        <FramedDialogHeader>
          <DialogTitle>Bulk metadata & retention</DialogTitle>
          <DialogDescription>
            Review conditional changes across {formatCount(keys.length)} selected object(s).
          </DialogDescription>
          <HiddenItems count={hiddenCount} />
        </FramedDialogHeader>
        {outcome ? (
          <>
            <DialogBody className="flex flex-col gap-4">
              <BulkOutcome
                counts={[
                  { label: 'Changed', count: outcome.successCount + lossy, tone: 'success' },
                  { label: 'Not changed', count: left.length, tone: 'danger' },
                ]}
                failed={failed}
              >
                {lossy > 0 && (
                  <InlineNotice variant="warning" title={`${formatCount(lossy)} changed with a loss`}>
                    Objects with the code TagsNotKept have their new metadata, but have lost tags or access
                    rights.
                  </InlineNotice>
                )}
              </BulkOutcome>
            </DialogBody>
            <BulkOutcomeFooter left={left.length} onTryAgain={tryAgain} onClose={close} />
          </>
        ) : (
          <GovernanceEditor
            inspection={inspection}
            items={items}
            draft={draft}
            onDraft={setDraft}
            run={run}
            onCancel={close}
          />
        )}
      </FramedDialogContent>
    </Dialog>
  );
}
