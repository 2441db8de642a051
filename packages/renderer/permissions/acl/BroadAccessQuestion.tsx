/*
 * Asks for consent before an ACL with a broad audience is saved, and names that audience and its
 * permissions. It holds no state: the caller opens it by giving an `acl`, and closes it by taking
 * that away in `onCancel`. A failed save shows its problem inside the dialog, where the same
 * button can try again.
 */
import type { AclChoice } from '@corvane/bridge/permissions/acl.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { ConfirmDialog } from '../../ui/index.ts';
import { AccessProblem } from '../editing/AccessProblem.tsx';
import { describePublicAclGrants } from './describePublicAclGrants.ts';

interface Props {
  bucketName: string;
  /** What the user wants to save; nothing is asked without it. */
  acl: AclChoice | undefined;
  /**
   * `run` gets back the very ACL that the dialog described, so what is confirmed is what is saved.
   */
  saving: { run: (acl: AclChoice) => unknown; isPending: boolean; problem: string };
  onCancel: () => void;
  showPublicAccess: () => void;
}

/** Asks before an ACL is saved that lets in people whom the owner does not know. */
export function BroadAccessQuestion({ bucketName, acl, saving, onCancel, showPublicAccess }: Props) {
  if (!acl) return null;
  return (
    <ConfirmDialog
      open
      onOpenChange={onCancel}
      title="Allow broad bucket access?"
      description={
        <div className="grid gap-2">
          <p>
            This ACL grants access to <strong className="wrap-anywhere">{visibleName(bucketName)}</strong>{' '}
            for:
          </p>
          <ul className="list-disc pl-5">
            {describePublicAclGrants(acl).map((audience) => (
              <li key={audience}>{audience}</li>
            ))}
          </ul>
          <p>
            Permissions: {permissionsOf(acl)}. Bucket READ allows listing objects; WRITE allows creating or
            deleting objects; ACL permissions can expose or change access rules.
          </p>
          <p>
            Block Public Access may reject or ignore these grants. This action does not change those
            protections.
          </p>
        </div>
      }
      confirmLabel="Save broad-access ACL"
      pendingLabel="Saving…"
      isPending={saving.isPending}
      onConfirm={() => saving.run(acl)}
    >
      <AccessProblem
        problem={saving.problem}
        showPublicAccess={() => {
          // Takes the question away first, so that the dialog does not stay open over the settings
          // shown next.
          onCancel();
          showPublicAccess();
        }}
      />
    </ConfirmDialog>
  );
}

/**
 * A canned ACL has no grants to look into, so its name stands for its permissions, as in
 * "public-read".
 */
function permissionsOf(acl: AclChoice): string {
  if ('cannedAcl' in acl) return acl.cannedAcl;
  // Only groups count: with FULL_CONTROL for the owner's ID, WRITE for log delivery and READ_ACP
  // for all users, the result is "WRITE, READ_ACP". The set names a permission once, however many
  // groups have it, in the order of the grants.
  const ofGroups = acl.grants.filter(({ grantee }) => grantee.type === 'Group');
  return [...new Set(ofGroups.map(({ permission }) => permission))].join(', ');
}
