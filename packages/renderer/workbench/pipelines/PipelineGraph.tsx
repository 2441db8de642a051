/*
 * Draws the notifications of one bucket as a box for the bucket, with lines to the boxes of its
 * receivers. The graph comes from usePipelines, and SettingReading hands it to the function
 * between its tags. A graph without edges gives way to an empty state, whose button sends a window
 * event for the notifications tab of the bucket's settings. Otherwise Receivers takes the nodes
 * apart and gives each Receiver the edges that end at it. A Lambda receiver can pass its
 * function's name up through onTry; nothing is sent to the function from here.
 */
import type { PipelineGraph as Graph, PipelineEdge, PipelineNode } from '@corvane/bridge/lambda/pipelines.ts';
import { decodeS3EventKey } from '@corvane/bridge/lambda/s3EventKeys.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Bell, Layers, type LucideIcon, Split, SquareFunction, Workflow } from 'lucide-react';
import { SettingReading } from '../../bucket-settings/index.ts';
import { Badge, BucketIcon, Button, ItemName, PageState } from '../../ui/index.ts';
import { sendWindowEvent } from '../../window/index.ts';
import { functionNameOf, usePipelines } from './usePipelines.ts';

/**
 * The Record type asks for an entry for each kind, so a kind added to PipelineNode fails the type
 * check here until it has an icon and a name.
 */
const kinds: Record<PipelineNode['kind'], [icon: LucideIcon, name: string]> = {
  bucket: [BucketIcon, 'Bucket'],
  lambda: [SquareFunction, 'Lambda function'],
  sns: [Bell, 'SNS topic'],
  sqs: [Layers, 'SQS queue'],
  eventbridge: [Split, 'EventBridge'],
};

interface Props {
  bucketName: string;
  /** Takes a function to the test event. */
  onTry: (functionName: string) => void;
}

/** Draws who hears of what happens in a bucket. */
export function PipelineGraph({ bucketName, onTry }: Props) {
  return (
    <SettingReading
      reading={usePipelines(bucketName)}
      what="notifications of this bucket"
      permission="s3:GetBucketNotification"
      loadingText="Loading the notifications"
    >
      {({ graph }) =>
        graph.edges.length === 0 ? (
          <PageState
            variant="empty"
            icon={<Workflow />}
            title="No notifications yet"
            description="Let a function, queue or topic know of new objects, or begin with one of the templates below."
            action={
              <Button
                variant="outline"
                size="sm"
                onClick={() =>
                  sendWindowEvent('mirelo:sidebar-action', {
                    action: 'bucket-settings',
                    bucket: bucketName,
                    tab: 'notifications',
                  })
                }
              >
                Add a notification…
              </Button>
            }
          />
        ) : (
          <Receivers {...graph} onTry={onTry} />
        )
      }
    </SettingReading>
  );
}

/**
 * Counts on the bucket being the first node: it is drawn as the source, and whatever follows it as
 * a receiver. The caller renders this just for a graph with edges, which is why the bucket is
 * taken to be there.
 */
function Receivers({ nodes: [bucket, ...receivers], edges, onTry }: Graph & Pick<Props, 'onTry'>) {
  return (
    <div className="flex @3xl:flex-row flex-col @3xl:items-center">
      <div className="flex w-fit max-w-60 shrink-0 items-center gap-2 rounded-md border border-line px-3 py-2 font-medium">
        <BucketIcon aria-hidden className="size-4 shrink-0 text-muted" />
        <ItemName name={bucket!.label} />
      </div>
      <span aria-hidden className="@3xl:block hidden w-5 border-line-strong border-t" />
      <ul aria-label="Receivers" className="ml-5 @3xl:ml-0 min-w-0 grow">
        {receivers.map((node) => (
          <li
            key={node.id}
            // The lines that lead from the bucket to each of them.
            className="relative py-1 pl-5 before:absolute @3xl:first:before:top-1/2 before:inset-y-0 last:before:bottom-1/2 before:left-0 before:border-line-strong before:border-l after:absolute after:top-1/2 after:left-0 after:w-5 after:border-line-strong after:border-t"
          >
            <Receiver node={node} edges={edges.filter(({ to }) => to === node.id)} onTry={onTry} />
          </li>
        ))}
      </ul>
    </div>
  );
}

/**
 * The button takes the function's name from the id, not from the label, because a label can be too
 * short to call: an ARN that ends in "resize:live" may be labelled "live".
 */
function Receiver({
  node: { id, kind, label },
  edges,
  onTry,
}: Pick<Props, 'onTry'> & { node: PipelineNode; edges: PipelineEdge[] }) {
  const [Icon, name] = kinds[kind];
  return (
    <div className="flex items-center gap-3 rounded-md border border-line px-3 py-2">
      <Icon aria-hidden className="size-4 shrink-0 text-muted" />
      <div className="min-w-0 grow">
        <div className="flex items-center gap-2">
          <span className="min-w-0 font-medium" title={visibleName(id)}>
            <ItemName name={kind === 'eventbridge' ? 'Default event bus' : label} />
          </span>
          <Badge variant="outline">{name}</Badge>
        </div>
        <ul className="text-muted text-xs">
          {edges.map((edge) => (
            <li key={JSON.stringify(edge)} className="wrap-anywhere">
              {kind === 'eventbridge' ? 'All events, of which its rules choose' : describeEdge(edge)}
            </li>
          ))}
        </ul>
      </div>
      {kind === 'lambda' && (
        <Button variant="outline" size="sm" onClick={() => onTry(functionNameOf(id))}>
          Try it out
        </Button>
      )}
    </div>
  );
}

/**
 * Puts an edge into one line, the events first and then each filter. Events of
 * "s3:ObjectCreated:*" with the filter "Prefix=my+photos/" become "s3:ObjectCreated:* · prefix my
 * photos/".
 */
function describeEdge({ events, filters }: PipelineEdge): string {
  const keys = filters.map((filter) => {
    // The first group is lazy and stops at the first "=", so a value may hold one itself:
    // "Prefix=a=b/" gives "Prefix" and "a=b/". The s flag lets the value run over line breaks. A
    // filter without "=" does not match, and the defaults leave both parts empty instead of
    // throwing.
    const [, rule = '', value = ''] = /^(.*?)=(.*)$/s.exec(filter) ?? [];
    // Decoding comes before visibleName, so that characters which appear through decoding pass
    // through it too.
    return `${rule.toLowerCase()} ${visibleName(decodeS3EventKey(value))}`;
  });
  return [events.join(', '), ...keys].join(' · ');
}
