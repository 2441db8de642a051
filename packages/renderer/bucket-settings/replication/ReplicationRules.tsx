import type { NewReplicationRule, ReplicationRule } from '@corvane/bridge/bucket-settings/replication.ts';
import { Copy } from 'lucide-react';
import { useState } from 'react';
import { useSteady } from '../../hooks/useSteady.ts';
import { AddButton } from '../setting/AddButton.tsx';
import { SettingList } from '../setting/SettingList.tsx';
import { useDraft } from '../setting/useDraft.ts';
import { ReplicationRuleForm } from './ReplicationRuleForm.tsx';
import { ReplicationRuleList } from './ReplicationRuleList.tsx';
import { emptyDraft } from './replicationDraft.ts';

/** Gives the bucket other rules in place of those that the user has seen, and another role if there is one. */
export type ReplaceRules = (
  seen: readonly ReplicationRule[],
  rules: readonly (ReplicationRule | NewReplicationRule)[],
  role?: string,
) => Promise<void>;

interface Props {
  /** The one that the bucket has. */
  role: string | null;
  rules: readonly ReplicationRule[];
  /** Nothing can be changed right now. */
  isHeld: boolean;
  onReplace: ReplaceRules;
}

/** The replication rules of a bucket under their heading, and the form for one more. What is typed there outlasts it. */
export function ReplicationRules({ role, rules, isHeld, onReplace }: Props) {
  const [isOpen, setOpen] = useState(false);
  const [draft, changeDraft] = useDraft(emptyDraft);
  const add = async (rule: NewReplicationRule, newRole: string | undefined) => {
    await onReplace(rules, [...rules, rule], newRole);
    changeDraft({ ...emptyDraft, status: draft.status, role: undefined });
    setOpen(false);
  };
  const { remove } = useSteady({
    async remove(index: number) {
      await onReplace(rules, rules.toSpliced(index, 1));
      const message = rules.length === 1 ? 'All replication rules removed' : 'Replication rule removed';
      return { title: 'Deleted', message };
    },
  });
  return (
    <SettingList
      title="Replication Rules"
      count={rules.length}
      actions={
        <AddButton isOpen={isOpen} onClick={() => setOpen(!isOpen)}>
          Add Rule
        </AddButton>
      }
      icon={Copy}
      nothing="No replication rules configured."
      form={
        isOpen && (
          <ReplicationRuleForm
            role={role}
            draft={draft}
            onChange={changeDraft}
            isHeld={isHeld}
            onAdd={add}
            onCancel={() => setOpen(false)}
          />
        )
      }
    >
      <fieldset disabled={isHeld} className="contents">
        <ReplicationRuleList rules={rules} onRemove={remove} />
      </fieldset>
    </SettingList>
  );
}
