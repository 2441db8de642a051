/*
 * Shows one trigger with its function's name, events, key filter and id, and warns if the function
 * is missing or could not be checked. The card changes nothing itself: its three buttons only tell
 * the parent, through `onShow`, which view to open.
 */
import { s3EventLabel } from '@corvane/bridge/lambda/s3Events.ts';
import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import type { TriggerTargetProblem } from '@corvane/bridge/lambda/triggerTargets.ts';
import { CodeXml, Pencil, SquareFunction } from 'lucide-react';
import { CardButton, SettingCard } from '../../bucket-settings/index.ts';
import { InlineNotice } from '../../ui/index.ts';
import { lambdaNameFromArn } from './arnNames.ts';
import { EventBadges, KeyFacts } from './TriggerFilter.tsx';

interface Props {
  trigger: DirectTrigger;
  /** What is wrong with its function. */
  target: TriggerTargetProblem | undefined;
  /**
   * Deleting goes through here as well, so the card's Delete button opens a view and removes
   * nothing by itself.
   */
  onShow: (view: 'code' | 'edit' | 'delete') => void;
}

/** A function that the bucket itself calls. */
export function DirectTriggerCard({ trigger, target, onShow }: Props) {
  // `id` may be empty, and its line is then left out.
  const { id, functionArn, events } = trigger;
  // Shortened for the card; the full ARN stays in the tooltip, where functions that look alike can
  // be told apart.
  const name = lambdaNameFromArn(functionArn);
  // The two problems are kept apart. `missing` colours the border and advises deletion, while
  // `unknown` only says that the check failed, since the function may well exist. Without a
  // `target`, neither appears.
  return (
    <SettingCard
      className={target?.status === 'missing' ? 'border-danger/50' : ''}
      name={
        <span className="flex items-center gap-1.5" title={functionArn}>
          <SquareFunction aria-hidden className="size-4 shrink-0 text-muted" />
          {name}
        </span>
      }
      actions={
        <>
          <CardButton label="View Code" onClick={() => onShow('code')}>
            <CodeXml aria-hidden />
          </CardButton>
          <CardButton label="Edit Trigger" onClick={() => onShow('edit')}>
            <Pencil aria-hidden />
          </CardButton>
          <CardButton label="Delete Trigger" onClick={() => onShow('delete')} />
        </>
      }
    >
      {target?.status === 'missing' && (
        <InlineNotice variant="danger" className="my-1" title="Function not found: orphaned trigger">
          The Lambda function <strong>{name}</strong> no longer exists, so S3 fails to invoke it for every
          matching event. Delete this trigger to remove it from the bucket's notification configuration.
        </InlineNotice>
      )}
      {target?.status === 'unknown' && (
        <p role="status" className="text-warning text-xs">
          Couldn't confirm that this function exists: {target.error}
        </p>
      )}
      <EventBadges events={events.map(s3EventLabel)} />
      <KeyFacts {...trigger} />
      {id && (
        <p title={id} className="truncate text-muted text-xs">
          ID: {id}
        </p>
      )}
    </SettingCard>
  );
}
