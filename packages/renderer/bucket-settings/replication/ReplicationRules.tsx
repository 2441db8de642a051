import type { NewReplicationRule } from '@corvane/bridge/bucket-settings/replication.ts';
import { Copy, Plus } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { Button, Section, TooltipProvider } from '../../ui/index.ts';
import { NoSetting } from '../setting/NoSetting.tsx';
import { ReplicationRuleForm } from './ReplicationRuleForm.tsx';
import { emptyDraft } from './replicationDraft.ts';

interface Props {
  /** The one that the bucket has. */
  role: string | null;
  count: number;
  /** Nothing can be changed right now. */
  isHeld: boolean;
  /** Gets a role only where the user wants another one. */
  onAdd: (rule: NewReplicationRule, role: string | undefined) => Promise<void>;
  /** A card for each rule. They come from outside, so that a long list is not drawn anew with each letter that is typed. */
  children: ReactNode;
}

/** The replication rules of a bucket under their heading, and the form for one more. What is typed there outlasts it. */
export function ReplicationRules({ role, count, isHeld, onAdd, children }: Props) {
  const [isOpen, setOpen] = useState(false);
  const [draft, setDraft] = useState(emptyDraft);
  const addButton = useRef<HTMLButtonElement>(null);
  const close = () => {
    setOpen(false);
    addButton.current?.focus();
  };
  return (
    <Section
      title="Replication Rules"
      count={count}
      actions={
        <Button
          ref={addButton}
          variant="outline"
          size="sm"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        >
          <Plus aria-hidden />
          Add Rule
        </Button>
      }
    >
      <div className="grid gap-4">
        {count > 0 && (
          <fieldset disabled={isHeld} className="contents">
            <TooltipProvider>
              <ul className="grid gap-2">{children}</ul>
            </TooltipProvider>
          </fieldset>
        )}
        {!count && !isOpen && <NoSetting icon={Copy}>No replication rules configured.</NoSetting>}
        {isOpen && (
          <ReplicationRuleForm
            role={role}
            draft={draft}
            onDraft={setDraft}
            isHeld={isHeld}
            onAdd={async (...rule) => {
              await onAdd(...rule);
              setDraft({ ...emptyDraft, status: draft.status });
              close();
            }}
            onCancel={close}
          />
        )}
      </div>
    </Section>
  );
}
