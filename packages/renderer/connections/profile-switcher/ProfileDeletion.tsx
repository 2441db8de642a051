/*
 * Puts the question, runs the deletion that fits the kind of profile, and reports the outcome as a
 * toast. The dialog stays open and pending meanwhile. Success closes it through `onClose`, whereas
 * an error leaves it open so that the user can try again.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { ConfirmDialog, useToast } from '../../ui/index.ts';
import { confirmDiscardInspectorChanges } from '../../window/index.ts';
import { awsProfilesKey } from '../aws-profiles/useAwsProfiles.ts';
import { type Deletable, deleteAwsProfile, deleteSsoProfile, isOfSession } from './deleteProfile.ts';

interface ProfileDeletionProps {
  profile: Deletable;
  open: boolean;
  /**
   * Called after a deletion, on dismissal, and when the user prefers to keep unsaved edits.
   */
  onClose: () => void;
}

/** Asks whether to delete a profile, and does it. */
export function ProfileDeletion({ profile, open, onClose }: ProfileDeletionProps) {
  const { push } = useToast();
  const queries = useQueryClient();
  const [isDeleting, setIsDeleting] = useState(false);

  const confirm = async () => {
    // Only the session's own profile raises this question, as deleting another one leaves the user
    // signed in. Keeping the edits ends everything here, before anything is deleted.
    if (isOfSession(profile) && !(await confirmDiscardInspectorChanges())) return onClose();
    setIsDeleting(true);
    try {
      if ('sso' in profile) {
        await deleteSsoProfile(profile.sso);
        const message = `Profile "${profile.sso.name}" has been removed.`;
        push({ variant: 'success', title: 'SSO Profile Deleted', message });
      } else {
        // A warning means that the profile is gone from the AWS files but its saved accounts could
        // not be forgotten for good, so it still counts as deleted.
        const warning = await deleteAwsProfile(profile.accessKey);
        // Awaited so that the menu's list is fetched anew before the message appears.
        await queries.invalidateQueries({ queryKey: awsProfilesKey });
        push(
          warning === undefined
            ? {
                variant: 'success',
                title: 'AWS Profile Deleted',
                message: `Profile "${profile.accessKey.profileName}" has been removed from this computer.`,
              }
            : {
                variant: 'warning',
                title: 'AWS profile deleted with a cleanup warning',
                message: `The AWS files were updated, but Corvane could not persist removal of its saved shortcut: ${warning}`,
              },
        );
      }
      onClose();
    } catch (error) {
      const message = messageOf(error, 'Unable to remove AWS profile.');
      push({ variant: 'error', title: 'Profile deletion failed', message });
    } finally {
      // Runs after an error too, or the open dialog would stay pending.
      setIsDeleting(false);
    }
  };

  return (
    <ConfirmDialog
      open={open}
      onOpenChange={onClose}
      title={'sso' in profile ? 'Delete SSO Profile' : 'Delete AWS Profile'}
      description={
        'sso' in profile ? (
          <>
            Are you sure you want to delete the SSO profile <strong>"{profile.sso.name}"</strong>? This action
            cannot be undone.
          </>
        ) : (
          <>
            Delete <strong>"{profile.accessKey.profileName}"</strong> from Corvane and this computer's AWS
            credentials/config files? This does not revoke the access key in AWS.
          </>
        )
      }
      confirmLabel="Delete profile"
      pendingLabel="Deleting…"
      isPending={isDeleting}
      onConfirm={confirm}
    />
  );
}
