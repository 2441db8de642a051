/*
 * Shows one queue, topic or EventBridge rule that gets the bucket's events, with its filter and
 * the receivers behind it. Most differences between the three hang on `kind`: the label and icon,
 * whether the events need translating, and which closing note `ReceiversNote` picks. It is display
 * only and works from the `route` alone.
 */
import type { BucketEventRoute } from '@corvane/bridge/lambda/eventRoutes.ts';
import { s3EventLabel } from '@corvane/bridge/lambda/s3Events.ts';
import { Inbox, Megaphone, Waypoints } from 'lucide-react';
import { SettingCard } from '../../bucket-settings/index.ts';
import { Badge } from '../../ui/index.ts';
import { arnResourceName, lambdaNameFromArn } from './arnNames.ts';
import { EventBadges, KeyFacts } from './TriggerFilter.tsx';

/**
 * Needs an entry for each `kind` that a route can have, because the card takes `label` and `icon`
 * straight from the lookup and would throw without one.
 */
const eventRouteKinds = {
  sqs: { label: 'SQS queue', icon: Inbox },
  sns: { label: 'SNS topic', icon: Megaphone },
  eventbridge: { label: 'EventBridge rule', icon: Waypoints },
};

/** A way that the bucket's events take by a queue, a topic or a rule. */
export function EventRouteCard({ route }: { route: BucketEventRoute }) {
  const { kind, id, destinationArn, events, keyFilter, consumers } = route;
  const { label, icon: Icon } = eventRouteKinds[kind];
  const isRule = kind === 'eventbridge';
  // An empty list means that nothing narrows the events, so it must not be shown as none. A rule's
  // events are shown as they come; those of queues and topics are S3 event names and go through
  // `s3EventLabel`.
  const labels = events.length === 0 ? ['All object events'] : isRule ? events : events.map(s3EventLabel);
  // A rule goes by its id, and so does a route without a destination; the others go by the
  // resource name in their ARN. A filter such as `key ends with .jpg` loses its first word before
  // `Key` is put in front, so the word doesn't appear twice. A receiver's state gets a badge only
  // for Lambda, and only if it is known and not `Enabled`.
  return (
    <SettingCard
      name={
        <span className="flex items-center gap-1.5" title={destinationArn || id}>
          <Icon aria-hidden className="size-4 shrink-0 text-muted" />
          {isRule || !destinationArn ? id : arnResourceName(destinationArn)}
        </span>
      }
      badges={
        <>
          <Badge variant="outline">{label}</Badge>
          {route.state === 'DISABLED' && <Badge variant="warning">Disabled</Badge>}
          {route.unverifiedMatch && (
            <Badge variant="outline" title="The rule uses $or, which Corvane doesn't evaluate">
              May match
            </Badge>
          )}
        </>
      }
    >
      <EventBadges events={labels} />
      <KeyFacts {...route} />
      {/* Some conditions name the key themselves. */}
      {keyFilter && <p>{`Key ${keyFilter.replace(/^key /, '')}`}</p>}
      {route.matchesAllBuckets && (
        <p className="text-muted">
          This rule doesn't name a bucket, so it matches events from every bucket in the region.
        </p>
      )}
      {consumers.length > 0 && (
        <ul aria-label="Receivers" className="grid gap-1">
          {consumers.map(({ arn, kind: consumer, state }) => (
            <li key={arn} title={arn} className="flex flex-wrap items-center gap-2">
              <span>{consumer === 'lambda' ? `Runs ${lambdaNameFromArn(arn)}` : `Sends to ${arn}`}</span>
              {consumer === 'lambda' && state && state !== 'Enabled' && (
                <Badge variant="warning">{state}</Badge>
              )}
            </li>
          ))}
        </ul>
      )}
      <ReceiversNote {...route} />
    </SettingCard>
  );
}

function ReceiversNote({ kind, consumers, consumersUnknown }: BucketEventRoute) {
  // The order matters. Topics come first, as their subscribers are not listed at all. A failed
  // check comes before the empty list, or it would be reported as a queue without readers or a
  // rule without targets.
  const note =
    kind === 'sns'
      ? "Topic subscribers aren't listed here; check the topic in SNS."
      : consumersUnknown
        ? `Couldn't check ${kind === 'sqs' ? 'which functions read this queue' : 'where this rule sends events'}; see the warning above.`
        : consumers.length === 0 &&
          (kind === 'sqs' ? 'No Lambda function reads this queue.' : 'This rule has no targets.');
  // With known receivers `note` is `false`, for which React renders nothing.
  return note && <p className="text-muted">{note}</p>;
}
