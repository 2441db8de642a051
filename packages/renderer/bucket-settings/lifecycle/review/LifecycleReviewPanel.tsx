/*
 * Puts a pending change of lifecycle rules before the user and writes it on confirmation. The new
 * rules go to the cost preview; both lists go to `changedRules`, whose lines feed the diff and
 * whose ids bring the matching cost actions to the top. `useSaveChangeSet` sends the lists and
 * tells the parent of the start, the end and the success of a save. The preview and the save each
 * render the panel again, and it scrolls back into view as they change its height.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Suspense, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { formatCount } from '../../../text/formatNumbers.ts';
import {
  Acknowledgement,
  Badge,
  Button,
  CollapsibleSection,
  InlineNotice,
  LazyCodeEditor,
  Skeleton,
} from '../../../ui/index.ts';
import { useFocusAfterWork } from '../../setting/useFocusAfterWork.ts';
import { useSettingChange } from '../../setting/useSettingChange.ts';
import { useDeleteLifecycleRules, usePutLifecycleRules } from '../useLifecycleChanges.ts';
import { usePreviewLifecycleCost } from '../usePreviewLifecycleCost.ts';
import { changedRules } from './changedRules.ts';
import { LifecycleCostImpact } from './LifecycleCostImpact.tsx';
import type { LifecycleChangeSet } from './lifecycleChangeSet.ts';
import { RuleChanges } from './RuleChanges.tsx';

interface Props {
  bucketName: string;
  /** Mount the panel anew for each. */
  changeSet: LifecycleChangeSet;
  /** Tells whether it is being saved, also once the user has cancelled. */
  onSaving: (isSaving: boolean) => void;
  /** Also when the user has cancelled while it was saved. */
  onSaved: () => void;
  onCancel: () => void;
}

/** Shows what a change of the rules does and costs, and saves exactly that once the user has confirmed it. */
export function LifecycleReviewPanel({ bucketName, changeSet, onCancel, ...outcome }: Props) {
  const { before, after, label } = changeSet;
  const preview = usePreviewLifecycleCost(bucketName, after);
  // Lives as long as the mounted panel. Another change set in the same mount would inherit the
  // tick, which is why each needs its own.
  const [isAcknowledged, setAcknowledged] = useState(false);
  const saving = useSaveChangeSet(bucketName, changeSet, outcome);
  const { run: save, isPending, problem } = saving;
  const confirmButton = useFocusAfterWork(saving.isPending);
  // Kept between renders, so that a tick or a new preview state does not compare the lists again.
  const changed = useMemo(() => changedRules(changeSet), [changeSet]);

  const panel = useRef<HTMLElement>(null);
  // Runs once, so later renders do not pull the focus away from the checkbox or buttons. A section
  // takes focus only through its `tabIndex`, and the scrolling is left to the effect below.
  useLayoutEffect(() => panel.current!.focus({ preventScroll: true }), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it stands below all rules, and grows with these
  useLayoutEffect(() => {
    // With `nearest`, a panel already fully in sight does not move.
    panel.current!.scrollIntoView({ block: 'nearest' });
  }, [preview.isPending, problem]);

  // Guards both ways to save: the button is disabled by it, and the acknowledgement's `onConfirm`
  // checks it again. A ticked box with a failed preview gives false.
  const canConfirm = isAcknowledged && preview.isSuccess && !isPending;
  return (
    <section
      ref={panel}
      role="dialog"
      aria-label="Lifecycle dry-run diff"
      tabIndex={-1}
      data-unsaved
      className="grid grid-cols-1 gap-4 rounded-md border border-line-strong p-4 outline-none"
    >
      <header className="flex flex-wrap items-start justify-between gap-2">
        <div className="wrap-anywhere min-w-0 select-text">
          <h4 className="font-medium">Review lifecycle change</h4>
          <p className="text-muted">{visibleName(label)}</p>
        </div>
        <div className="flex gap-1.5">
          <Badge variant="outline">Before {formatCount(before.length)}</Badge>
          <Badge variant="outline">After {formatCount(after.length)}</Badge>
        </div>
      </header>
      <RuleChanges lines={changed.lines} />
      <CollapsibleSection title="All rules before and after">
        <WholeText changeSet={changeSet} />
      </CollapsibleSection>
      <LifecycleCostImpact preview={preview} changedIds={changed.ids} />
      <Acknowledgement
        label="Acknowledge lifecycle cost estimate"
        checked={isAcknowledged}
        onChange={setAcknowledged}
        onConfirm={() => canConfirm && save()}
      >
        I reviewed the object coverage, one-time charges, monthly effect, minimum-duration exposure, and
        stated assumptions.
      </Acknowledgement>
      {problem && <InlineNotice variant="danger">{problem}</InlineNotice>}
      <div className="flex flex-wrap gap-2">
        <Button
          ref={confirmButton}
          disabled={!canConfirm}
          loading={isPending}
          loadingText="Saving..."
          onClick={save}
        >
          Confirm exact change set
        </Button>
        <Button variant="outline" onClick={onCancel}>
          Cancel
        </Button>
      </div>
    </section>
  );
}

/**
 * The order matters to the parent: `onSaving(true)`, the request, `onSaving(false)`, and `onSaved`
 * only if the request did not throw. An error passes through to `useSettingChange`, and the panel
 * shows the resulting `problem`.
 */
function useSaveChangeSet(
  bucketName: string,
  { before: seen, after: rules }: LifecycleChangeSet,
  { onSaving, onSaved }: Pick<Props, 'onSaving' | 'onSaved'>,
) {
  const put = usePutLifecycleRules();
  const remove = useDeleteLifecycleRules();
  return useSettingChange(async () => {
    onSaving(true);
    try {
      // A change that leaves no rule removes the configuration instead of putting an empty list.
      // Both requests carry `seen`.
      await (rules.length ? put({ bucketName, seen, rules }) : remove({ bucketName, seen }));
    } finally {
      // In `finally`, as a failed request would otherwise leave the parent believing that the save
      // still runs.
      onSaving(false);
    }
    onSaved();
    return { title: 'Saved', message: 'Lifecycle rules updated' };
  });
}

/** The rules before and after the change, as they are sent. */
function WholeText({ changeSet: { before, after } }: { changeSet: LifecycleChangeSet }) {
  // Unlike the diff, this text keeps empty lists and the members' own order.
  const text = useMemo(() => JSON.stringify({ before, after }, null, 2), [before, after]);
  return (
    <Suspense fallback={<Skeleton className="h-64" />}>
      <LazyCodeEditor
        aria-label="All rules before and after"
        readOnly
        value={text}
        language="json"
        maxHeight="16rem"
        className="overflow-hidden rounded-md border border-line text-ink"
      />
    </Suspense>
  );
}
