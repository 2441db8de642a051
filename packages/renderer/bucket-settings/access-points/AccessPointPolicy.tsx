import type { AccessPointSummary } from '@corvane/bridge/bucket-settings/accessPoints.ts';
import { useRef } from 'react';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { jsonFault, PolicyTextField, prettyJson } from '../../json-text/index.ts';
import { askToConfirm, CopyButton, ExactName } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { replaceSeen } from '../setting/replaceSeen.ts';
import { SettingForm } from '../setting/SettingForm.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { useAccessPointPolicy, useReplaceAccessPointPolicy } from './useAccessPoints.ts';

interface Props {
  bucketName: string;
  point: AccessPointSummary;
}

/** What an access point's policy says, and the way to change it. */
export function AccessPointPolicy({ bucketName, point }: Props) {
  const reading = useAccessPointPolicy({ bucketName, name: point.name });
  return (
    <SettingReading
      reading={reading}
      what="policy of this access point"
      permission="s3:GetAccessPointPolicy"
      loadingText="Loading policy..."
    >
      {(policy) => (
        <PolicyForm
          bucketName={bucketName}
          point={point}
          policy={policy}
          readAgain={async () => {
            const { data, error } = await reading.refetch({ cancelRefetch: false });
            if (error) throw error;
            return data!;
          }}
        />
      )}
    </SettingReading>
  );
}

interface FormProps extends Props {
  policy: string | null;
  readAgain: () => Promise<string | null>;
}

function PolicyForm({ bucketName, point: { name, accessPointArn }, policy, readAgain }: FormProps) {
  const isReadOnly = useReadOnlyProfileGuard();
  const replace = useReplaceAccessPointPolicy();
  const [edits, setEdits] = useKeptEdits<{ text: string; seen: string | null }>('access point policy', {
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
        send: (seen) => replace({ bucketName, name, policy: wanted, seen }),
        readAgain,
        describe: (found) => prettyJson(found ?? ''),
      });
      if (!isMade) return undefined;
      if (typed.current === undefined) setEdits(undefined);
      else keep(typed.current, wanted);
      return {
        title: 'Saved',
        message: wanted === null ? 'The access point has no policy now' : 'Policy updated',
      };
    },
    { permission: 's3:PutAccessPointPolicy' },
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
      {accessPointArn && (
        <p className="wrap-anywhere flex items-center gap-1 text-muted">
          <span>
            ARN: <ExactName name={accessPointArn} className="text-ink" />
          </span>
          <CopyButton label="Copy ARN" text={accessPointArn} />
        </p>
      )}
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
