import { type ReactNode, useRef } from 'react';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { jsonFault, PolicyTextField, prettyJson } from '../../json-text/index.ts';
import { askToConfirm } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { readAfterRefusal, replaceSeen } from './replaceSeen.ts';
import { SettingForm } from './SettingForm.tsx';
import { useSettingChange } from './useSettingChange.ts';

interface Reread {
  data?: string | null | undefined;
  error: Error | null;
}

interface Props {
  /** What the policy belongs to, by its name. */
  name: string;
  /** As in "access point". */
  kind: string;
  /** In which bucket it is, if it is in one. */
  bucketName?: string;
  /** What it says now; `null` when there is none. */
  policy: string | null;
  refetch: (options: { cancelRefetch: boolean }) => Promise<Reread>;
  /** Puts another policy, or none, in the place of the one that was seen. */
  replace: (policy: string | null, seen: string | null) => Promise<unknown>;
  /** What the sign-in needs for that. */
  permission: string;
  /** Stands above the text. */
  children?: ReactNode;
}

/** The policy of something that has no workspace for it, as text to change. What was typed is there again later. */
export function SeenPolicyForm({
  name,
  kind,
  bucketName = '',
  policy,
  refetch,
  replace,
  permission,
  children,
}: Props) {
  const isReadOnly = useReadOnlyProfileGuard();
  const [edits, setEdits] = useKeptEdits<{ text: string; seen: string | null }>(`${kind} policy`, {
    bucketName,
    key: name,
  });
  const seen = edits ? edits.seen : policy;
  const text = edits?.text ?? prettyJson(policy ?? '');
  const keep = (next: string, seen: string | null) =>
    setEdits(next === prettyJson(seen ?? '') ? undefined : { text: next, seen });
  /** What was typed since the last save began. */
  const typed = useRef<string>(undefined);

  const saving = useSettingChange(
    async () => {
      const wanted = text.trim() ? text : null;
      typed.current = undefined;
      if (wanted === null && seen !== null && !(await askToDelete(name))) return undefined;
      const isMade = await replaceSeen({
        name: `policy of ${name}`,
        seen,
        send: (seen) => replace(wanted, seen),
        readAgain: () => readAfterRefusal(refetch),
        describe: (found) => prettyJson(found ?? ''),
      });
      if (!isMade) return undefined;
      if (typed.current === undefined) setEdits(undefined);
      else keep(typed.current, wanted);
      return {
        title: 'Saved',
        message: wanted === null ? `The ${kind} has no policy now` : 'Policy updated',
      };
    },
    { permission },
  );
  const change = (next: string) => {
    typed.current = next;
    keep(next, seen);
  };
  const discard = () => {
    saving.clearProblem();
    setEdits(undefined);
  };
  const fault = text.trim() ? jsonFault(text) : undefined;

  return (
    <SettingForm
      title={`Policy for: ${name}`}
      submitLabel="Save Policy"
      saving={saving}
      isHeld={isReadOnly || !edits || fault !== undefined}
      isUnsaved={edits !== undefined}
      onSubmit={saving.run}
      cancelLabel="Discard changes"
      {...(edits && { onCancel: discard })}
    >
      {children}
      <PolicyTextField
        label="Policy JSON"
        text={text}
        onChange={isReadOnly ? undefined : change}
        fault={fault}
      />
    </SettingForm>
  );
}

function askToDelete(name: string): Promise<boolean> {
  return askToConfirm({
    title: 'Delete the policy?',
    message: `The text is empty, and S3 takes no empty policy. All access that the policy of ${name} gives ends at once.`,
    confirmLabel: 'Delete policy',
  });
}
