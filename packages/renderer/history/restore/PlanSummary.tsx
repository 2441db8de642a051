/*
 * Puts the counts of a restore plan into words and numbers before the user confirms it. The place
 * and time come first, then a warning if the plan only deletes, then three counters, then small
 * print on keys that the counters leave out or that have the right content already. It holds no
 * state: what it shows follows from the plan and the moment passed in.
 */
import type { RestorePlan } from '@corvane/bridge/history/restore.ts';
import type { Moment } from '@corvane/bridge/history/timeTravel.ts';
import { formatExactTime } from '../../text/formatDateTime.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { ExactName, InlineNotice } from '../../ui/index.ts';

interface Props {
  moment: Moment;
  plan: RestorePlan;
}

/** Says in numbers what a restore does to a bucket or folder. */
export function PlanSummary({ moment: { bucketName, prefix, timestamp }, plan }: Props) {
  const { restoreCount, deleteCount, sameContentCount, unchangedFolderMarkers, alreadyAbsent } = plan;
  // Each entry is either false or a phrase, and the filter drops the false ones. One marker and
  // two absent keys give "1 unchanged folder marker · 2 keys absent both at this time and now";
  // with both at zero the list is empty and its paragraph is left out.
  const others = [
    unchangedFolderMarkers > 0 && pluralizeCount(unchangedFolderMarkers, 'unchanged folder marker'),
    alreadyAbsent > 0 && `${pluralizeCount(alreadyAbsent, 'key')} absent both at this time and now`,
  ].filter(Boolean);
  // The word "All" needs at least two keys: 2 of 2 reads "All of the keys to restore have", but 1
  // of 1 reads "1 of the keys to restore has", to fit the singular verbs.
  return (
    <div className="flex flex-col gap-3">
      <p className="wrap-anywhere">
        You're about to roll back <ExactName name={bucketName} className="font-medium" />
        {prefix && (
          <>
            {' / '}
            <ExactName name={prefix} className="font-medium" />
          </>
        )}{' '}
        to <strong>{formatExactTime(timestamp)}</strong>.
      </p>
      {restoreCount === 0 && deleteCount > 0 && (
        <InlineNotice
          variant="warning"
          title={`Nothing comes back, and ${pluralizeCount(deleteCount, 'file')} ${deleteCount === 1 ? 'goes' : 'go'}`}
        >
          {deleteCount === 1 ? 'It was' : 'They were'} not there at this time. To keep{' '}
          {deleteCount === 1 ? 'it' : 'them'}, go back and choose a later one.
        </InlineNotice>
      )}
      <dl className="grid grid-cols-3 gap-3">
        <Count label="to restore" count={restoreCount} colour="text-success" />
        <Count label="to mark deleted" count={deleteCount} colour="text-danger" />
        <Count label="unchanged" count={plan.unchanged} />
      </dl>
      {sameContentCount > 0 && (
        <p className="text-muted text-xs">
          {sameContentCount > 1 && sameContentCount === restoreCount ? 'All' : formatCount(sameContentCount)}{' '}
          of the keys to restore {sameContentCount === 1 ? 'has' : 'have'} the same content already, and{' '}
          {sameContentCount === 1 ? 'is' : 'are'} copied only where something else differs, such as tags.
        </p>
      )}
      {others.length > 0 && (
        <p className="text-muted text-xs">
          Not counted above: {others.join(' · ')}. Nothing is written for these.
        </p>
      )}
    </div>
  );
}

/**
 * The term stands before its value in the markup, as a description list needs, and the reversed
 * column puts the number on top. A count of zero is muted whatever colour is passed.
 */
function Count({ label, count, colour = '' }: { label: string; count: number; colour?: string }) {
  return (
    <div className="flex flex-col-reverse rounded-md border border-line px-3 py-2">
      <dt className="text-muted text-xs">{label}</dt>
      <dd className={`font-semibold text-xl tabular-nums ${count > 0 ? colour : 'text-muted'}`}>
        {formatCount(count)}
      </dd>
    </div>
  );
}
