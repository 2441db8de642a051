/*
 * Shows the ACL of a bucket as a small card that offers canned ACLs only. `AclReading` hands over
 * the data once it was read, and the inner editor then takes its state and its save function from
 * `useAclEditor`. Single grants are shown as a warning at most; to change them, the user is led to
 * the full editor.
 */
import { cannedAclOf } from '@corvane/bridge/permissions/acl.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { SettingChanges } from '../../bucket-settings/index.ts';
import { Button, InlineNotice } from '../../ui/index.ts';
import { AccessProblem } from '../editing/AccessProblem.tsx';
import { CardSaveButton } from '../editing/CardSaveButton.tsx';
import { UnsavedChangesBar } from '../editing/UnsavedChangesBar.tsx';
import type { AccessCardProps } from '../inspector/cardProps.ts';
import { AclReading } from './AclReading.tsx';
import { BroadAccessQuestion } from './BroadAccessQuestion.tsx';
import { CannedAclField } from './CannedAclField.tsx';
import { describePublicAclGrants } from './describePublicAclGrants.ts';
import { type ReadAcl, useAclEditor } from './useAclEditor.ts';

/** The ACL of a bucket, by the names that S3 has for the usual ones. */
export function AclPanel({ bucketName, openFullEditor }: AccessCardProps) {
  return (
    <AclReading bucketName={bucketName}>
      {(read) => <CannedAclEditor {...read} openFullEditor={openFullEditor} />}
    </AclReading>
  );
}

/**
 * Separate from the panel because `useAclEditor` needs data that was read, and hooks cannot be
 * called conditionally.
 */
function CannedAclEditor({ openFullEditor, ...read }: ReadAcl & AccessCardProps) {
  const { bucketName, data } = read;
  const editor = useAclEditor({
    ...read,
    outcome: { title: 'ACL updated', message: `Saved ACL for '${visibleName(bucketName)}'.` },
    failureTitle: 'ACL update failed',
  });
  // Used by the card's own problem and by the one in the dialog, so both lead to the same place.
  const showPublicAccess = () => openFullEditor('pab');
  // True for grants that match no canned ACL, such as the owner's with one more reader. An empty
  // list is not custom: nothing would be replaced.
  const hasCustomGrants = data.acl.grants.length > 0 && !cannedAclOf(data.acl);
  // Describes the audiences in the ACL as read, not in the user's choice. With none the notice
  // keeps its plain look, since spreading `false` adds no props; with "Anyone on the internet (All
  // Users)" it turns to danger and names them.
  const strangers = describePublicAclGrants(data.acl);
  return (
    <>
      {hasCustomGrants && (
        <InlineNotice {...(strangers.length > 0 && { variant: 'danger', title: 'Public access' })}>
          This bucket has <strong>custom grants</strong>. Saving a canned ACL here will replace them. Use{' '}
          <Button variant="link" onClick={() => openFullEditor('acl')}>
            Open full editor
          </Button>{' '}
          to manage individual grants.
          {strangers.length > 0 && <p>They include: {strangers.join('; ')}.</p>}
        </InlineNotice>
      )}
      <SettingChanges>
        <CannedAclField
          label="Canned ACL"
          editor={editor}
          offered={['private', 'public-read', 'authenticated-read', 'log-delivery-write']}
        />
        {editor.isDirty && <UnsavedChangesBar label="ACL" onDiscard={editor.discard} />}
        <AccessProblem problem={editor.problem} showPublicAccess={showPublicAccess} />
        <CardSaveButton
          disabled={!editor.saveCannedAcl}
          loading={editor.isPending}
          onClick={editor.saveCannedAcl}
        >
          Save ACL
        </CardSaveButton>
      </SettingChanges>
      <BroadAccessQuestion {...editor.question} showPublicAccess={showPublicAccess} />
    </>
  );
}
