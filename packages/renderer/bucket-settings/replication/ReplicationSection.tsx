import type { NewReplicationRule, ReplicationRule } from '@corvane/bridge/bucket-settings/replication.ts';
import { useState } from 'react';
import { PropertyRow } from '../../ui/index.ts';
import { SettingChanges } from '../setting/SettingChanges.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { ReplicationRuleCard } from './ReplicationRuleCard.tsx';
import { ReplicationRules } from './ReplicationRules.tsx';
import {
  useDeleteReplicationRules,
  usePutReplicationRules,
  useReplicationRules,
} from './useReplicationRules.ts';

/** Where a bucket's objects are copied to. */
export function ReplicationSection({ bucketName }: { bucketName: string }) {
  const reading = useReplicationRules(bucketName);
  const put = usePutReplicationRules();
  const removeAll = useDeleteReplicationRules();
  const [isChanging, setChanging] = useState(false);
  // Each change replaces the whole list, so it has to begin with what the last one has left.
  const isHeld = isChanging || reading.isFetching || reading.isRefetchError;

  const replace = async (
    seen: readonly ReplicationRule[],
    rules: readonly (ReplicationRule | NewReplicationRule)[],
    role?: string,
  ) => {
    setChanging(true);
    try {
      await (rules.length ? put({ bucketName, role, seen, rules }) : removeAll({ bucketName, seen }));
    } finally {
      setChanging(false);
    }
  };
  const remove = async (rules: readonly ReplicationRule[], index: number) => {
    await replace(rules, rules.toSpliced(index, 1));
    const message = rules.length === 1 ? 'All replication rules removed' : 'Replication rule removed';
    return { title: 'Deleted', message };
  };

  return (
    <div className="grid gap-4">
      <SettingReading
        reading={reading}
        what="replication rules"
        permission="s3:GetReplicationConfiguration"
        capability="replication"
        loadingText="Loading replication rules..."
      >
        {({ role, rules }) => (
          <>
            {role && (
              <div className="rounded-md border border-line px-3 py-1">
                <PropertyRow label="IAM Role" value={role} copyable={role} mono />
              </div>
            )}
            <SettingChanges>
              <ReplicationRules
                role={role}
                count={rules.length}
                isHeld={isHeld}
                onAdd={(rule, newRole) => replace(rules, [...rules, rule], newRole)}
              >
                {rules.map((rule, index) => (
                  <ReplicationRuleCard
                    // biome-ignore lint/suspicious/noArrayIndexKey: the focus stays at its place when a rule goes
                    key={index}
                    rule={rule}
                    isHeld={isHeld}
                    onRemove={() => remove(rules, index)}
                  />
                ))}
              </ReplicationRules>
            </SettingChanges>
          </>
        )}
      </SettingReading>
    </div>
  );
}
