/*
 * Lets the user look at one lifecycle rule before it is added to a bucket, and holds the add back
 * until the rule on show has been read and ticked. A days value goes from the field into `chosen`,
 * rests, and then feeds `useFixPreview`, which reads the rule difference and a fingerprint of the
 * bucket's present rules. That same preview object is what `useApplyFix` sends, so what is applied
 * comes from the answer on show and not from the field. If the rules have changed in between, the
 * dialog stays open and asks for a new tick.
 */
import type { FixTarget } from '@corvane/bridge/money-leaks/requests.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { RuleChanges, SettingReading } from '../../bucket-settings/index.ts';
import { useRestingKey } from '../../hooks/useRestingKey.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import {
  Acknowledgement,
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  InlineNotice,
  NumberField,
  TextField,
} from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import {
  describeLifecycleFix,
  lifecycleFixDays,
  lifecycleFixDeletesData,
  lifecycleFixRange,
  withLifecycleFixDays,
} from '../texts/lifecycleFixTexts.ts';
import { useApplyFix, useFixPreview } from './useLifecycleFix.ts';

interface Props {
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  /**
   * Its fix is the starting point: a change to the days makes a new fix in here and leaves this
   * one alone.
   */
  target: FixTarget;
  /**
   * Runs before the dialog closes, and also when the bucket turned out to have the rule already.
   */
  onApplied: () => void;
}

/** Shows the one rule that a fix adds to a bucket's own, and adds exactly that once the user has confirmed it. */
export function FixReviewDialog({ isOpen, onOpenChange, ...rest }: Props) {
  return (
    <Dialog open={isOpen} onOpenChange={onOpenChange}>
      <FramedDialogContent className="max-w-2xl">
        <FixReview {...rest} onClose={() => onOpenChange(false)} />
      </FramedDialogContent>
    </Dialog>
  );
}

function FixReview({
  target,
  onApplied,
  onClose,
}: Omit<Props, 'isOpen' | 'onOpenChange'> & { onClose: () => void }) {
  const { bucketName } = target;
  // Kept as text so that the field can be empty while it is edited. It is read from the target on
  // the first render only, and is empty for a fix without days.
  const [days, setDays] = useState(String(lifecycleFixDays(target.fix) ?? ''));
  // Built from the target's own fix on each render, so edits do not pile up. An emptied field
  // arrives here as 0, because `Number('')` is 0.
  const chosen = withLifecycleFixDays(target.fix, Number(days));
  // While a number is typed, nothing is asked for each digit.
  const fix = JSON.parse(useRestingKey(JSON.stringify(chosen))) as typeof chosen;
  const reading = useFixPreview({ ...target, fix });
  // `reading.data` may be touched only after a first answer. No preview means no tick box and no
  // way to add.
  const preview = reading.isPending || reading.isLoadingError ? undefined : reading.data.preview;
  const isReadOnly = useReadOnlyProfileGuard();

  // Holds the key of the change that was ticked, not a plain yes. If the days go from 30 to 7, the
  // preview's key differs and the tick is gone without any reset; back at 30 with the same rules,
  // it counts again.
  const [acknowledged, setAcknowledged] = useState('');
  const [typedName, setTypedName] = useState('');
  const [hasChanged, setChanged] = useState(false);
  const apply = useApplyFix(target, {
    onApplied() {
      onApplied();
      onClose();
    },
    // The dialog stays open here. The old tick is dropped, so the user has to confirm the new
    // difference.
    onChanged() {
      setChanged(true);
      setAcknowledged('');
    },
  });
  // An empty prefix counts like a missing one: the rule then covers the whole bucket, and the name
  // has to be typed too.
  const deletesAll = fix.kind === 'log-expiration' && !fix.prefix;
  // What was read is this very change: another one has to be read anew.
  const shown = preview && JSON.stringify([preview.fingerprint, preview.fix]);
  const isAcknowledged = shown !== undefined && acknowledged === shown;
  // A refetch blocks the add even while the earlier preview is still on screen, as its fingerprint
  // may be about to change. The typed name must match exactly, including case and spaces.
  const canApply =
    preview &&
    !isReadOnly &&
    !reading.isFetching &&
    isAcknowledged &&
    (!deletesAll || typedName === bucketName);
  // Both the button and the acknowledgement end up here, so the check is made again and does not
  // rest on the button being disabled. The typed name is sent along as it is, empty when no field
  // asked for it.
  const confirm = () => {
    if (canApply) void apply.run({ preview, confirmWholeBucket: typedName });
  };

  // Without a preview the add button is shown but disabled; it goes away only once a preview says
  // that there is nothing to add.
  return (
    <>
      <FramedDialogHeader>
        <DialogTitle>Add a lifecycle rule to {bucketName}</DialogTitle>
        <DialogDescription>{visibleText(describeLifecycleFix(chosen))}.</DialogDescription>
      </FramedDialogHeader>
      <DialogBody className="flex flex-col gap-4">
        {isReadOnly && <ReadOnlyReason what="adding rules" />}
        {lifecycleFixDays(target.fix) !== undefined && (
          <div className="w-40">
            <NumberField label="Days" {...lifecycleFixRange(target.fix)} value={days} onChange={setDays} />
          </div>
        )}
        {hasChanged && (
          <InlineNotice variant="warning" title="Nothing has been changed yet">
            Somebody else has changed the rules of this bucket meanwhile. Look at the new difference.
          </InlineNotice>
        )}
        <SettingReading
          reading={reading}
          what="lifecycle rules"
          permission="s3:GetLifecycleConfiguration"
          loadingText="Reading the bucket’s rules"
        >
          {({ preview: { diff, noop, warnings, existingRuleCount } }) => (
            <>
              {warnings.map((warning) => (
                <InlineNotice key={warning} variant={noop ? 'info' : 'warning'}>
                  {visibleText(warning)}
                </InlineNotice>
              ))}
              {!noop && (
                <>
                  <p>
                    {existingRuleCount
                      ? `The bucket keeps its ${pluralizeCount(existingRuleCount, 'rule')}, and gets this one:`
                      : 'The bucket has no rules yet. It gets this one:'}
                  </p>
                  <RuleChanges lines={diff} className="max-h-80" />
                </>
              )}
            </>
          )}
        </SettingReading>
        {deletesAll && (
          <TextField
            label={`This deletes everything in the bucket. Type ${bucketName} to confirm`}
            value={typedName}
            onChange={setTypedName}
          />
        )}
        {preview && !preview.noop && (
          <Acknowledgement
            label="Acknowledge the new rule"
            checked={isAcknowledged}
            disabled={isReadOnly}
            onChange={(isTicked) => setAcknowledged(isTicked && shown ? shown : '')}
            onConfirm={confirm}
          >
            {lifecycleFixDeletesData(fix)
              ? 'I have read the rule. S3 deletes what it names for good, also what comes later.'
              : 'I have read the rule. S3 applies it also to what comes later.'}
          </Acknowledgement>
        )}
        {apply.problem && <InlineNotice variant="danger">{apply.problem}</InlineNotice>}
      </DialogBody>
      <FramedDialogFooter>
        <Button variant="outline" onClick={onClose}>
          {preview?.noop ? 'Close' : 'Cancel'}
        </Button>
        {!preview?.noop && (
          <Button disabled={!canApply} loading={apply.isPending} loadingText="Adding…" onClick={confirm}>
            Add rule
          </Button>
        )}
      </FramedDialogFooter>
    </>
  );
}
