import type { ReplicationRule } from '@corvane/bridge/bucket-settings/replication.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { Badge, ExactName, IconButton, type ToastRequest } from '../../ui/index.ts';
import { SettingCard } from '../setting/SettingCard.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { storageClassLabels } from '../storageClassLabels.ts';

interface Props {
  rule: ReplicationRule;
  /** Answers what the user is told of it. */
  onRemove: () => Promise<ToastRequest>;
}

/** What a rule copies, and where to. */
export function ReplicationRuleCard({ rule, onRemove }: Props) {
  const { run, isPending } = useSettingChange(onRemove);
  const { id, status, priority, destination, filter } = rule;
  const bucket = destination?.bucket?.replace(/^arn:aws:s3:::/, '') || '—';
  const prefix = filter?.and?.prefix ?? filter?.prefix ?? rule.prefix;
  const tags = filter?.and?.tags ?? (filter?.tag ? [filter.tag] : []);
  const storageClass = destination?.storageClass;
  return (
    <SettingCard
      tabIndex={-1}
      // Those out of sight are not laid out.
      className="[contain-intrinsic-height:auto_2.75rem] [content-visibility:auto]"
      title={
        <>
          {status && <Badge variant={status === 'Enabled' ? 'success' : 'outline'}>{status}</Badge>}
          {id && <ExactName name={id} />}
          {priority !== undefined && (
            <span className="text-muted text-xs" title="When rules overlap, the higher priority wins">
              Priority {priority}
            </span>
          )}
        </>
      }
      actions={
        <IconButton
          label={`Delete replication rule for ${visibleName(bucket)}`}
          className="text-muted"
          loading={isPending}
          onClick={({ currentTarget }) => {
            // The button cannot keep the focus while it does its work.
            currentTarget.closest('li')?.focus();
            void run();
          }}
        >
          <Trash2 aria-hidden />
        </IconButton>
      }
    >
      <dl className="flex flex-wrap gap-x-5 gap-y-1">
        <Fact name="Destination">
          <ExactName name={bucket} />
        </Fact>
        {storageClass && <Fact name="Storage">{storageClassLabels[storageClass] ?? storageClass}</Fact>}
        {prefix && (
          <Fact name="Prefix">
            <ExactName name={prefix} />
          </Fact>
        )}
        {!prefix && !tags.length && <Fact name="Objects">all</Fact>}
        {tags.length > 0 && (
          <Fact name="Tags">
            {tags.map(({ key, value }) => (
              <ExactName key={key} name={`${key}=${value}`} className="mr-2" />
            ))}
          </Fact>
        )}
      </dl>
    </SettingCard>
  );
}

function Fact({ name, children }: { name: string; children: ReactNode }) {
  return (
    <div>
      <dt className="inline text-muted">{name}: </dt>
      <dd className="inline">{children}</dd>
    </div>
  );
}
