/*
 * Turns a wanted change and the rules last read into a change set, and shows the panel that
 * reviews it. What is under review is kept as state of its own, so that it can stand still during
 * a save. If toChangeSet finds no way to apply the change to these rules, a notice takes the
 * panel's place.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { type ComponentProps, useMemo, useState } from 'react';
import { InlineNotice, NoticeButton } from '../../ui/index.ts';
import { LifecycleReviewPanel } from './review/LifecycleReviewPanel.tsx';
import { type RuleChange, toChangeSet } from './ruleChange.ts';

interface Props extends Omit<ComponentProps<typeof LifecycleReviewPanel>, 'changeSet'> {
  /** As they were read last. */
  rules: readonly LifecycleRule[];
  change: RuleChange;
  isSaving: boolean;
}

/** The review of a change. With other rules it begins anew; where others have changed the same one, nothing is changed. */
export function ChangeReview({ rules, change, isSaving, ...panel }: Props) {
  const [shown, setShown] = useState({ rules, change, number: 0, hasNewRules: false });
  // Setting state while rendering has React render again at once, before the outdated review can
  // show. A new number is a new `key`, so the panel starts over with none of its earlier state.
  // The notice about new rules is for the same change with other rules; a different change starts
  // without it.
  if (!isSaving && (shown.rules !== rules || shown.change !== change))
    setShown({ rules, change, number: shown.number + 1, hasNewRules: shown.change === change });
  const changeSet = useMemo(() => toChangeSet(shown.rules, shown.change), [shown]);

  if (!changeSet)
    return (
      <InlineNotice variant="warning" title="Nothing has been changed">
        {change.to
          ? 'Somebody else has changed this rule or used its ID meanwhile. What you have filled in is still there.'
          : 'Somebody else has changed or removed this rule meanwhile. Look at the list before you remove anything.'}
        <NoticeButton onClick={panel.onCancel}>OK</NoticeButton>
      </InlineNotice>
    );
  return (
    <>
      {shown.hasNewRules && (
        <InlineNotice variant="warning">
          Somebody else has changed the rules of this bucket meanwhile. This review begins with the new ones.
        </InlineNotice>
      )}
      <LifecycleReviewPanel key={shown.number} changeSet={changeSet} {...panel} />
    </>
  );
}
