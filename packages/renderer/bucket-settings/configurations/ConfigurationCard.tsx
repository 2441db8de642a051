import type { SettingFilter } from '@corvane/bridge/bucket-settings/settingFilter.ts';
import type { ReactNode } from 'react';
import { Badge, ExactName } from '../../ui/index.ts';
import { CardButton } from '../setting/CardButton.tsx';
import { conditionsOf } from '../setting/conditionsOf.ts';
import { Facts, FilterFacts } from '../setting/Facts.tsx';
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
  /** What else there is to say of it, as `Fact`s. */
  facts?: ReactNode;
  children: ReactNode;
}

/** One of the configurations that a bucket has several of. */
export function ConfigurationCard({
  id,
  isEnabled,
  filter,
  facts,
  deleteLabel,
  isHeld,
  onDelete,
  children,
}: Props) {
  const { prefix, tags } = conditionsOf({ filter });
  return (
    <SettingCard
      name={<ExactName name={id} />}
      badges={<Badge variant={isEnabled ? 'success' : 'outline'}>{isEnabled ? 'Enabled' : 'Disabled'}</Badge>}
      actions={<CardButton label={deleteLabel} disabled={isHeld} onClick={onDelete} />}
    >
      {(facts || prefix || tags.length > 0) && (
        <Facts>
          {facts}
          <FilterFacts prefix={prefix} tags={tags} />
        </Facts>
      )}
      {children}
    </SettingCard>
  );
}
