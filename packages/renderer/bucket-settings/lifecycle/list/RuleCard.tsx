/*
 * Draws one rule as a card in a list whose items are placed by their distance from the top. The
 * head has the name, the state and the buttons, and below it come the filter, the transitions and
 * what is deleted. Parts that the rule does not have are left out. The card holds no state and
 * hands its rule to the callbacks.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { Pencil } from 'lucide-react';
import { memo, type Ref } from 'react';
import { pluralizeCount } from '../../../text/formatNumbers.ts';
import { ExactName } from '../../../ui/index.ts';
import { CardButton } from '../../setting/CardButton.tsx';
import { SettingCard } from '../../setting/SettingCard.tsx';
import { StateBadge } from '../../setting/StateBadge.tsx';
import { dayOf } from '../dayOf.ts';
import { LifecycleFilterSummary } from './LifecycleFilterSummary.tsx';
import { LifecycleTransitionBadges, Step } from './LifecycleTransitionBadges.tsx';

/**
 * The card is placed absolutely at `top`, so the element around it has to be positioned and give
 * it the room.
 */
interface Props {
  ref: Ref<HTMLLIElement>;
  rule: LifecycleRule;
  /** From 1. */
  position: number;
  /** How far below the list's beginning it stands. */
  top: number;
  /**
   * Both callbacks should stay the same functions between renders, since `memo` draws the card
   * again whenever a prop is a new one.
   */
  onEdit: (rule: LifecycleRule) => void;
  onRemove: (rule: LifecycleRule) => void;
}

/** One rule of a bucket: which objects it is for, and what happens to them. */
export const RuleCard = memo(function RuleCard({ ref, rule, position, top, onEdit, onRemove }: Props) {
  // A rule without a status is shown as enabled, just as the form takes it.
  const { id, status = 'Enabled', transitions, noncurrentVersionTransitions: versionTransitions } = rule;
  // A rule may have no ID, or an empty one. Its position then tells its buttons apart, as in "Edit
  // lifecycle rule 2".
  const name = id || String(position);
  // `data-index` counts from 0, while `position` counts from 1.
  return (
    <SettingCard
      data-rule={name}
      ref={ref}
      data-index={position - 1}
      className="absolute inset-x-0"
      style={{ top }}
      name={id ? <ExactName name={id} /> : `Rule ${position}`}
      badges={<StateBadge isOn={status === 'Enabled'} />}
      actions={
        <>
          <CardButton label={`Edit lifecycle rule ${name}`} title="Edit" onClick={() => onEdit(rule)}>
            <Pencil aria-hidden />
          </CardButton>
          <CardButton label={`Delete lifecycle rule ${name}`} title="Delete" onClick={() => onRemove(rule)} />
        </>
      }
    >
      <LifecycleFilterSummary rule={rule} />
      {!!transitions?.length && <LifecycleTransitionBadges transitions={transitions} />}
      {!!versionTransitions?.length && (
        <p className="flex flex-wrap items-center gap-1.5">
          <span className="text-muted">Old versions:</span>
          {versionTransitions.map(({ noncurrentDays, storageClass }) => (
            <Step
              key={`${storageClass} ${noncurrentDays}`}
              when={`${noncurrentDays ?? '?'}d`}
              storageClass={storageClass}
            />
          ))}
        </p>
      )}
      <Endings rule={rule} />
    </SettingCard>
  );
});

/** What is deleted in the end. */
function Endings({ rule }: { rule: LifecycleRule }) {
  // The three are independent of each other, so a card can show any number of these lines, or
  // none.
  const { expiration, noncurrentVersionExpiration: versions, abortIncompleteMultipartUpload: abort } = rule;
  // Days go before a date, and 0 days are still shown, as only undefined leads to the date. What
  // is missing or false drops out, so " · " stands only between two texts.
  const expires = [
    expiration?.days === undefined
      ? expiration?.date && dayOf(expiration.date)
      : `after ${pluralizeCount(expiration.days, 'day')}`,
    expiration?.expiredObjectDeleteMarker && 'remove delete markers',
  ].filter(Boolean);
  // One day for old versions with 5 to keep reads "after 1 day (keep 5 most recent)". The part in
  // brackets is left out when the number to keep is 0 or missing.
  return (
    <>
      {expires.length > 0 && (
        <p>
          <span className="text-muted">Expire: </span>
          {expires.join(' · ')}
        </p>
      )}
      {versions && (
        <p>
          <span className="text-muted">Expire old versions: </span>
          after {pluralizeCount(versions.noncurrentDays ?? 0, 'day')}
          {!!versions.newerNoncurrentVersions && ` (keep ${versions.newerNoncurrentVersions} most recent)`}
        </p>
      )}
      {abort && (
        <p>
          <span className="text-muted">Abort incomplete multipart uploads </span>
          after {pluralizeCount(abort.daysAfterInitiation ?? 0, 'day')}
        </p>
      )}
    </>
  );
}
