/*
 * Draws one replication rule as a card: its state and priority as badges, its destination, storage
 * class and conditions as facts, and a button that deletes it. The card only reads the rule it is
 * given. The deletion is the caller's, passed in as a callback, and its progress comes back
 * through the pending flag that makes the button show as loading.
 */
import type { ReplicationRule } from '@corvane/bridge/bucket-settings/replication.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { ExactName, type ToastRequest } from '../../ui/index.ts';
import { CardButton } from '../setting/CardButton.tsx';
import { conditionsOf } from '../setting/conditionsOf.ts';
import { Fact, Facts, FilterFacts } from '../setting/Facts.tsx';
import { SettingCard } from '../setting/SettingCard.tsx';
import { StateBadge } from '../setting/StateBadge.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { storageClassLabel } from '../storageClassLabel.ts';

interface Props {
  rule: ReplicationRule;
  /** Answers what the user is told of it. */
  onRemove: () => Promise<ToastRequest>;
}

/** What a rule copies, and where to. */
export function ReplicationRuleCard({ rule, onRemove }: Props) {
  const { run, isPending } = useSettingChange(onRemove);
  const { id, status, priority, destination } = rule;
  // Only the prefix of the standard partition is cut off: "arn:aws:s3:::copies" becomes "copies",
  // while "arn:aws-cn:s3:::pandas" stays whole. A missing or empty bucket becomes a dash, which
  // the label of the delete button then uses too.
  const bucket = destination?.bucket?.replace(/^arn:aws:s3:::/, '') || '—';
  // A rule can carry its conditions at the top or in its filter. An empty prefix counts as none,
  // so without tags the card says "all".
  const { prefix, tags } = conditionsOf(rule);
  const storageClass = destination?.storageClass;
  return (
    <SettingCard
      tabIndex={-1}
      // Cards out of sight are not laid out.
      className="[contain-intrinsic-height:auto_2.75rem] [content-visibility:auto]"
      name={id && <ExactName name={id} />}
      badges={
        <>
          {status && <StateBadge isOn={status === 'Enabled'} />}
          {priority !== undefined && (
            <span className="text-muted text-xs" title="When rules overlap, the higher priority wins">
              Priority {priority}
            </span>
          )}
        </>
      }
      actions={
        <CardButton
          label={`Delete replication rule for ${visibleName(bucket)}`}
          loading={isPending}
          onClick={({ currentTarget }) => {
            // The button cannot keep the focus while it does its work.
            currentTarget.closest('li')?.focus();
            // Not awaited, as the pending flag tells how far it is.
            void run();
          }}
        />
      }
    >
      <Facts>
        <Fact name="Destination">
          <ExactName name={bucket} />
        </Fact>
        {storageClass && <Fact name="Storage">{storageClassLabel(storageClass)}</Fact>}
        <FilterFacts prefix={prefix} tags={tags} />
        {!prefix && !tags.length && <Fact name="Objects">all</Fact>}
      </Facts>
    </SettingCard>
  );
}
