import type { SettingFilter } from '@corvane/bridge/bucket-settings/settingFilter.ts';
import { Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { Badge, ExactName, IconButton } from '../../ui/index.ts';
import { SettingCard } from '../setting/SettingCard.tsx';

interface Props {
  id: string;
  isEnabled: boolean;
  /** For which objects it is; for all without one. */
  filter: SettingFilter | undefined;
  /** As in "Delete inventory configuration weekly". */
  deleteLabel: string;
  /** Another change runs. */
  isHeld: boolean;
  onDelete: () => void;
  /** What it does with them. */
  children: ReactNode;
}

/** One of the configurations that a bucket has several of. */
export function ConfigurationCard({ id, isEnabled, filter, deleteLabel, isHeld, onDelete, children }: Props) {
  const prefix = filter?.prefix || filter?.and?.prefix;
  const tags = [...(filter?.tag ? [filter.tag] : []), ...(filter?.and?.tags ?? [])];
  return (
    <SettingCard
      title={
        <>
          <ExactName name={id} />
          <Badge variant={isEnabled ? 'success' : 'outline'}>{isEnabled ? 'Enabled' : 'Disabled'}</Badge>
        </>
      }
      actions={
        <IconButton compact label={deleteLabel} disabled={isHeld} onClick={onDelete}>
          <Trash2 aria-hidden />
        </IconButton>
      }
    >
      {prefix && (
        <p>
          Prefix: <ExactName name={prefix} />
        </p>
      )}
      {tags.map(({ key, value }) => (
        <p key={key}>
          Tag: <ExactName name={`${key}=${value}`} />
        </p>
      ))}
      {children}
    </SettingCard>
  );
}
