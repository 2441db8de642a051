/*
 * Lets the user index the text files of a folder in two steps: the first lists the folder and
 * yields a plan, the second builds the index from that plan. The plan is held here between the
 * steps and decides which of the two buttons is shown. While a build runs, a progress bar takes
 * the place of both, driven by a count that belongs to the bucket and not to this component. Files
 * that could not be indexed are listed below, and the whole index can be cleared after a
 * confirmation.
 */
import type { PrivateIndexPlanSummary } from '@corvane/bridge/local-index/privateSearch.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { RequestFailure } from '../../answers/answerOf.ts';
import { useSettingChange } from '../../bucket-settings/index.ts';
import { ReviewDeclined, useRunCount } from '../../requests/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { goesOnNote } from '../../text/goesOnNote.ts';
import { askToConfirm, Button, ExactName, InlineNotice, Progress, Section } from '../../ui/index.ts';
import { indexingOf, type PrivateIndex, usePrivateIndexChanges } from './usePrivateIndex.ts';

interface Props {
  bucketName: string;
  /** The folder that is shown. */
  prefix: string;
  /**
   * Read by the dialog and passed in. Its objectCount decides whether there is anything to
   * describe, to clear or to update.
   */
  index: PrivateIndex;
}

type Failures = { key: string; error: string }[];

/** What of a bucket is indexed, and the two steps that add a folder. */
export function IndexedTexts({ bucketName, prefix, index }: Props) {
  // Undefined means that the first step is due. A finished or failed build sets it back, so the
  // folder has to be listed again before the next one.
  const [plan, setPlan] = useState<PrivateIndexPlanSummary>();
  // What the last build could not index. It stays on screen until the next listing starts or
  // another failed build replaces it.
  const [failures, setFailures] = useState<Failures>([]);
  const changes = usePrivateIndexChanges(bucketName, prefix);
  // The count is looked up by the bucket's name, so a dialog that was closed and opened again
  // during a build finds it, although its own building state is new.
  const running = useRunCount(indexingOf(bucketName));
  const planning = useSettingChange(
    async () => {
      // Failures of an earlier build are taken away before the listing starts, so they are not
      // read as results of the new plan.
      setFailures([]);
      // The plan is replaced only when the listing has succeeded. If it fails or is declined, a
      // plan from before stays in place.
      setPlan((await changes.plan()).plan);
      return undefined;
    },
    { title: 'Folder not listed', tellsDeclined: false },
  );
  const building = useSettingChange(
    async (plan: PrivateIndexPlanSummary) => {
      // A build can fail as a whole and still have indexed most files. Of 15 files, 14 may be in
      // the index while the reply counts as a failure and names the one left over.
      try {
        const { indexed } = await changes.build(plan);
        setPlan(undefined);
        return { title: 'Folder indexed', message: `${pluralizeCount(indexed, 'file')} can be searched.` };
      } catch (error) {
        // The type of the reply does not tell of failures, hence the cast. A reply without a list
        // empties the one on screen.
        if (error instanceof RequestFailure)
          setFailures((error.reply as { failures?: Failures }).failures ?? []);
        // Each serves once, but nothing was sent yet.
        if (!(error instanceof ReviewDeclined)) setPlan(undefined);
        // Thrown on, so that useSettingChange learns of the failure too. What happens here only
        // tidies the state of this component.
        throw error;
      }
    },
    { title: 'Not everything was indexed', tellsDeclined: false },
  );
  const clearing = useSettingChange(async () => {
    const isSure = await askToConfirm({
      title: 'Clear the private index?',
      message: `Nothing in ${bucketName} is found by its words any more, until it is indexed again. The files themselves stay as they are.`,
      confirmLabel: 'Clear index',
    });
    // No title is returned in either case. After a clearing, the text above the plan and the
    // button itself go away once objectCount is read as 0.
    if (isSure) await changes.clear();
    return undefined;
  });
  // Holds back clearing during a listing or a build. The running count is needed besides
  // building.isPending, as the build may have been started by an earlier mount of this component.
  const isBusy = planning.isPending || building.isPending || running !== undefined;

  // The second step needs a complete plan and something to work on. With 0 files in the plan and
  // 14 in the index, the sum is 14 and the button reads "Update index". With 0 and 0 the first
  // step stays on offer, and so it does after a listing that was cut short.
  return (
    <Section
      title="Index"
      actions={
        index.objectCount > 0 && (
          <Button
            size="sm"
            variant="ghost"
            disabled={isBusy}
            loading={clearing.isPending}
            onClick={() => clearing.run()}
          >
            Clear index
          </Button>
        )
      }
    >
      <div className="grid gap-3">
        {index.objectCount > 0 && <p className="text-muted">{describeIndex(index)}</p>}
        {running ? (
          <IndexingProgress {...running} />
        ) : (
          <div className="flex flex-wrap items-center justify-between gap-3 rounded-lg border border-line px-4 py-3">
            <div className="min-w-0 flex-1">
              <p>{prefix ? <ExactName name={prefix} /> : 'The whole bucket'}</p>
              <p className="text-muted text-xs">
                {plan
                  ? describePlan(plan)
                  : 'Small text files of this folder and those below it can be indexed.'}
              </p>
            </div>
            {plan?.complete && plan.objectCount + index.objectCount > 0 ? (
              <Button loading={building.isPending} onClick={() => building.run(plan)}>
                {plan.objectCount > 0 ? `Index ${pluralizeCount(plan.objectCount, 'file')}` : 'Update index'}
              </Button>
            ) : (
              <Button
                variant="outline"
                loading={planning.isPending}
                loadingText="Listing…"
                onClick={() => planning.run()}
              >
                Look for text files
              </Button>
            )}
          </div>
        )}
        {failures.length > 0 && (
          <InlineNotice variant="warning" title="These files could not be indexed">
            <ul className="mt-1 grid gap-1">
              {failures.map(({ key, error }) => (
                <li key={key}>
                  <ExactName name={key} />
                  <span className="block text-muted text-xs">{visibleName(error)}</span>
                </li>
              ))}
            </ul>
          </InlineNotice>
        )}
      </div>
    </Section>
  );
}

/**
 * Turns the count into a percentage for the bar: 3 of 15 files give 100 * 3 / 15 = 20.
 */
function IndexingProgress({ done, total }: { done: number; total: number }) {
  return (
    <div className="grid gap-2 rounded-lg border border-line px-4 py-3">
      <Progress aria-label="Indexed files" value={(100 * done) / total} />
      <p role="status" className="tabular-nums">
        {formatCount(done)} of {pluralizeCount(total, 'file')}
      </p>
      <p className="text-muted text-xs">{goesOnNote}</p>
    </div>
  );
}

/**
 * Called only for an index that has files. The default stands in for a missing time, so that
 * formatDateTime gets a number.
 */
function describeIndex({ objectCount, sourceBytes, lastIndexedAt = 0 }: PrivateIndex): string {
  return `${pluralizeCount(objectCount, 'file')} with ${formatObjectSize(sourceBytes)} of text, the last one indexed ${formatDateTime(lastIndexedAt)}. What has changed since is found once its folder is indexed again.`;
}

/**
 * An incomplete listing is told first and without numbers, since its counts would cover only a
 * part of the folder. Otherwise 15 files of 2048 bytes with 1 skipped give "15 text files, 2.00
 * KB. 1 file left out as too large."
 */
function describePlan({ objectCount, totalBytes, skippedLarge, complete }: PrivateIndexPlanSummary): string {
  if (!complete) return 'There is too much in here for one index. Open a smaller folder and index that.';
  // Starts with a space because it is appended to a finished sentence, and is empty when no file
  // was too large.
  const left = skippedLarge > 0 ? ` ${pluralizeCount(skippedLarge, 'file')} left out as too large.` : '';
  if (objectCount === 0) return `No text files to index.${left}`;
  return `${pluralizeCount(objectCount, 'text file')}, ${formatObjectSize(totalBytes)}.${left}`;
}
