/*
 * Reads the policy of one access point and hands it to a form that can replace it.
 * `SettingReading` stands in until there is a policy to show, and the form gets `refetch` to read
 * it again. A change carries both the new text and the text that the user has seen.
 */
import type { AccessPointSummary } from '@corvane/bridge/bucket-settings/accessPoints.ts';
import { CopyButton, ExactName } from '../../ui/index.ts';
import { SeenPolicyForm } from '../setting/SeenPolicyForm.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { useAccessPointPolicy, useReplaceAccessPointPolicy } from './useAccessPoints.ts';

interface Props {
  bucketName: string;
  point: AccessPointSummary;
}

/** What an access point's policy says, and the way to change it. */
export function AccessPointPolicy({ bucketName, point: { name, accessPointArn } }: Props) {
  const reading = useAccessPointPolicy({ bucketName, name });
  // `seen` goes along with each change, so that a policy changed elsewhere in the meantime can be
  // told from the one edited here. A `policy` of null deletes the policy instead of putting one.
  const replace = useReplaceAccessPointPolicy();
  return (
    <SettingReading
      reading={reading}
      what="policy of this access point"
      permission="s3:GetAccessPointPolicy"
      loadingText="Loading policy..."
    >
      {(policy) => (
        <SeenPolicyForm
          name={name}
          kind="access point"
          bucketName={bucketName}
          policy={policy}
          refetch={reading.refetch}
          replace={(policy, seen) => replace({ bucketName, name, policy, seen })}
          permission="s3:PutAccessPointPolicy"
        >
          {accessPointArn && (
            <p className="wrap-anywhere flex items-center gap-1 text-muted">
              <span>
                ARN: <ExactName name={accessPointArn} className="text-ink" />
              </span>
              <CopyButton label="Copy ARN" text={accessPointArn} />
            </p>
          )}
        </SeenPolicyForm>
      )}
    </SettingReading>
  );
}
