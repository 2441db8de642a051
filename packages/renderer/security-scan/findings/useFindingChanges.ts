/*
 * Gives a finding its two actions, fix and dismiss, each a request wrapped by useSettingChange.
 * For a public bucket policy, fix first reads the policy, has the user confirm its deletion and
 * puts it into the policy history, and only then sends the request; other categories go straight
 * to it. The action in the answer decides what the user is told.
 */
import type { PiiFinding } from '@corvane/bridge/security-scan/findings.ts';
import type { FixAction } from '@corvane/bridge/security-scan/requests.ts';
import { answerOf } from '../../answers/answerOf.ts';
import { useSettingChange } from '../../bucket-settings/index.ts';
import { prettyJson } from '../../json-text/index.ts';
import { usePolicyHistory } from '../../permissions/index.ts';
import { useChange } from '../../requests/index.ts';
import { askToConfirm } from '../../ui/index.ts';
import { findingsKey } from './useFindings.ts';

/**
 * Being a Record over FixAction, it does not compile when an action has no sentence.
 */
const outcomes: Record<FixAction, string> = {
  applied_block_public_access: 'Block Public Access is on.',
  deleted_bucket_policy: 'The bucket policy was deleted. You find it in the history of the policy workspace.',
  set_bucket_acl_private: 'Only the owner has rights to the bucket by its ACL.',
  set_object_acl_private: 'Only the owner has rights to the object by its ACL.',
  nothing_left_to_do: 'It was closed already, so nothing was changed.',
};

/** Deals with a finding: closes the public access that it is about, or dismisses it. */
export function useFindingChanges({ id, bucket, category }: PiiFinding) {
  const remember = usePolicyHistory();
  const remediate = useChange({
    // Carries the policy text as it was read just before, or null where there was none or the
    // finding is about something else.
    request: (seen: string | null) => api.piiRemediateFinding({ findingId: id, seen }),
    reason: 'Remediation failed',
    // Closing public access may alter the policy, the ACL or Block Public Access, so views of all
    // three are out of date along with the findings. The findings key is the common beginning of
    // the keys for pages and counts.
    touches: () => [
      findingsKey,
      ['bucketPolicy', bucket],
      ['publicAccessBlock', bucket],
      ['bucketAcl', bucket],
    ],
  });
  const dismiss = useChange({
    request: () => api.piiDismissFinding({ findingId: id }),
    reason: 'Failed to dismiss',
    // Dismissing leaves the bucket as it is, so only findings are touched.
    touches: () => [findingsKey],
  });

  return {
    fix: useSettingChange(
      async () => {
        let seen: string | null = null;
        if (category === 'public_bucket_policy') {
          seen = (await answerOf(api.getBucketPolicy({ bucketName: bucket }))).policy;
          // Declining ends here, before anything is remembered or sent. Without a policy there is
          // nothing to ask, yet the request still goes out.
          if (seen && !(await askToDelete(bucket, seen))) return undefined;
          // Before it goes: the program may be ended before S3 has answered.
          remember(bucket, seen);
        }
        const { action } = await remediate(seen);
        return {
          title: action === 'nothing_left_to_do' ? 'Nothing left to do' : 'Public access closed',
          message: outcomes[action],
        };
      },
      { title: 'Public access not closed' },
    ),
    dismiss: useSettingChange(async () => {
      await dismiss();
      return undefined;
    }),
  };
}

/**
 * Shows the policy in full, since the deletion takes each of its statements and not just the
 * public one.
 */
function askToDelete(bucket: string, policy: string): Promise<boolean> {
  return askToConfirm({
    title: 'Delete the whole bucket policy?',
    message: `All of it goes from ${bucket}, also what it allows to people whom you know. It stays in the history of the policy workspace.`,
    details: prettyJson(policy),
    confirmLabel: 'Delete policy',
  });
}
