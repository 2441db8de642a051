/*
 * Reads the replication rules of a bucket, shows the role they share and passes the rules on to
 * the list and its form. Changes come back through one function, which saves the new list or
 * deletes the configuration. While a change or a reading runs, or after a repeated reading has
 * failed, the list is held.
 */
import { useState } from 'react';
import { PropertyRow } from '../../ui/index.ts';
import { SettingChanges } from '../setting/SettingChanges.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { type ReplaceRules, ReplicationRules } from './ReplicationRules.tsx';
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
  // Takes the rules that the user saw along with the new ones, so that a change made by others
  // meanwhile can be noticed and refused.
  const replace: ReplaceRules = async (seen, rules, role) => {
    setChanging(true);
    try {
      // An empty list goes to the deletion, which takes no role.
      await (rules.length ? put({ bucketName, role, seen, rules }) : removeAll({ bucketName, seen }));
    } finally {
      // Also after a failure, which still reaches the caller; otherwise the list would stay held.
      setChanging(false);
    }
  };
  return (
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
            <div className="rounded-md border border-line px-4 py-1">
              <PropertyRow label="IAM Role" value={role} copyable={role} mono />
            </div>
          )}
          <SettingChanges>
            <ReplicationRules
              role={role}
              rules={rules}
              // Each change replaces the whole list, so it has to begin with what the last one has left.
              isHeld={isChanging || reading.isFetching || reading.isRefetchError}
              onReplace={replace}
            />
          </SettingChanges>
        </>
      )}
    </SettingReading>
  );
}
