/*
 * Turns the findings of a restore plan into notices above the planned changes. Apart from the
 * versioning status, which picks one of two texts, the conditions are independent, so several
 * notices can appear together. Groups of affected keys pass through a shared list that names a
 * sample and counts the rest; keys that the restore does not touch get a common title on the way.
 */
import type { RestorePlan } from '@corvane/bridge/history/restore.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { ReactNode } from 'react';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { InlineNotice, KeyName } from '../../ui/index.ts';

/** Says what cannot be undone, what a restore leaves as it is, and what stands in its way. */
export function PlanConsequences({ plan }: { plan: RestorePlan }) {
  // The three key groups are optional and each brings its own count and sample, which are spread
  // into the notice. They differ in effect: outdated keys may be restored with older content,
  // while uncertain and overwritten ones are left alone.
  const { versioningStatus, uncertain, outdated, overwritten, truncated, mfaDelete } = plan;
  // Both are tested against undefined and not for truthiness, so a value of 0 days would still
  // bring its notice. The second holds the reason why the rules could not be read and is shown as
  // text; it matters only if the plan also deletes something.
  const { forgottenAfterDays, rulesUnknown } = plan;
  return (
    <>
      {truncated && (
        <InlineNotice variant="danger" title="This cannot be restored as a whole">
          Bucket has too many versions to scan in full. Plan covers the first {formatCount(plan.totalScanned)}{' '}
          entries only. Go back, open a folder with fewer versions, and restore one folder after the other.
        </InlineNotice>
      )}
      {versioningStatus === 'Suspended' ? (
        <InlineNotice variant="danger" title="This cannot be undone">
          Restore writes can permanently replace or delete the current null version. Existing non-null
          versions are preserved. To be able to undo it, turn versioning on first, under{' '}
          <strong>Bucket Settings → Versioning</strong>.
        </InlineNotice>
      ) : (
        <p className="text-muted">
          Restore copies historical versions to latest and writes delete markers for keys absent at this time.
          Original versions are preserved in history.
        </p>
      )}
      {forgottenAfterDays !== undefined && (
        <InlineNotice variant="warning" title="Some deleted objects may be missing here">
          A lifecycle rule removes old versions after {pluralizeCount(forgottenAfterDays, 'day')}, and this
          time is longer ago. Objects that were deleted soon after it may have left no trace.
        </InlineNotice>
      )}
      {outdated && (
        <NamedKeys
          title={`${pluralizeCount(outdated.count, 'key')} may get back older content than at this time`}
          {...outdated}
        >
          Something was written there after this time while the bucket kept no versions. It may have replaced
          the content from this time for good.
        </NamedKeys>
      )}
      {uncertain && (
        <LeftKeys {...uncertain}>
          No version from this time is known, but a lifecycle rule may have removed one.
        </LeftKeys>
      )}
      {overwritten && (
        <LeftKeys {...overwritten}>
          Written or deleted after this time while the bucket kept no versions. Whatever was there before is
          gone.
        </LeftKeys>
      )}
      {rulesUnknown !== undefined && plan.deleteCount > 0 && (
        <InlineNotice variant="warning" title="Some keys to mark deleted may have existed at this time">
          Look through the keys to delete below before you confirm. Lifecycle rules can remove old versions,
          and those of this bucket could not be read: {rulesUnknown}
        </InlineNotice>
      )}
      {mfaDelete === 'Enabled' && (
        <InlineNotice>
          MFA Delete is enabled on this bucket. CopyObject and delete-marker creation do not require MFA.
          Subsequent permanent version deletion requires an MFA token.
        </InlineNotice>
      )}
    </>
  );
}

/**
 * What a group of keys needs to be shown. The children explain why the keys are in it.
 */
interface SampleProps {
  /**
   * Counts the whole group, so it can be larger than the number of sample keys.
   */
  count: number;
  /**
   * Each key may occur only once, since it also identifies its list item to React.
   */
  sampleKeys: readonly string[];
  /** Why. */
  children: ReactNode;
}

/**
 * Adds the title for keys that a restore skips and hands everything else on, the explanation
 * included. The singular is written out because the verb changes along with the noun.
 */
function LeftKeys(props: SampleProps) {
  const { count } = props;
  return (
    <NamedKeys
      title={count === 1 ? '1 key is left as it is' : `${formatCount(count)} keys are left as they are`}
      {...props}
    />
  );
}

/**
 * Lists the sample and then says how many keys are not named: a count of 12 with 5 sample keys
 * ends in "… and 7 more", while a count of 5 adds no such line.
 */
function NamedKeys({ title, count, sampleKeys, children }: SampleProps & { title: string }) {
  return (
    <InlineNotice variant="warning" title={title}>
      {children}
      <ul className="mt-1 font-mono text-code">
        {sampleKeys.map((key) => (
          <li key={key} title={visibleName(key)} className="flex">
            <KeyName name={key} />
          </li>
        ))}
        {count > sampleKeys.length && <li>… and {formatCount(count - sampleKeys.length)} more</li>}
      </ul>
    </InlineNotice>
  );
}
