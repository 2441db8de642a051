/*
 * Draws the CloudTrail part of a bucket's evidence as a list of cards, one for each event.
 * `SourceNotes` surrounds the list with what concerns this source, and shows the empty state only
 * if there are neither events nor warnings about CloudTrail.
 */
import type { BucketEvidence, CloudTrailEvent } from '@corvane/bridge/aws-audit/requests.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { Fact, Facts, SettingCard } from '../bucket-settings/index.ts';
import { formatExactTime } from '../text/formatDateTime.ts';
import { Badge, ExactName, PageState } from '../ui/index.ts';
import { SourceNotes } from './SourceNotes.tsx';
import { shownDays } from './useEvidence.ts';

/** What was done to the bucket and its settings, the newest first. */
export function TrailTab({ evidence }: { evidence: BucketEvidence }) {
  // The events are drawn in the order of the reply; nothing is sorted here.
  const { cloudTrailEvents: events } = evidence;
  return (
    <SourceNotes
      evidence={evidence}
      source="CloudTrail"
      nothing={<PageState variant="empty" title={`No events in the last ${shownDays} days`} />}
    >
      {events.length > 0 && (
        <ul aria-label="CloudTrail events" className="grid gap-2">
          {events.map((event, index) => (
            <EventCard key={event.id ?? index} event={event} />
          ))}
        </ul>
      )}
    </SourceNotes>
  );
}

function EventCard({ event }: { event: CloudTrailEvent }) {
  // Apart from the name, which has a substitute, a missing detail leaves out its line or badge;
  // only the time has its line in any case.
  const { name = 'Unknown event', time, username, identityType, sourceIp, userAgent } = event;
  // The badge "change" needs `readOnly` to be exactly false. An event that does not say gets no
  // badge, as nothing is known about it.
  const { readOnly, errorCode, errorMessage } = event;
  return (
    <SettingCard
      name={visibleText(name)}
      badges={
        <>
          {readOnly === false && <Badge variant="outline">change</Badge>}
          {errorCode && <Badge variant="destructive">{visibleText(errorCode)}</Badge>}
        </>
      }
    >
      {errorMessage && <p>{visibleText(errorMessage)}</p>}
      <Facts>
        <Fact name="When">{formatExactTime(time)}</Fact>
        {username && (
          <Fact name="Who">
            <ExactName name={username} />
            {identityType && ` (${visibleText(identityType)})`}
          </Fact>
        )}
        {sourceIp && <Fact name="From">{visibleText(sourceIp)}</Fact>}
        {userAgent && <Fact name="With">{visibleText(userAgent)}</Fact>}
      </Facts>
    </SettingCard>
  );
}
