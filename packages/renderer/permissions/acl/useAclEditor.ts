import {
  type AclChoice,
  type AclGrant,
  type BucketAcl,
  cannedAclOf,
} from '@corvane/bridge/permissions/acl.ts';
import { useState } from 'react';
import { useSettingChange } from '../../bucket-settings/index.ts';
import type { ToastRequest } from '../../ui/index.ts';
import type { ReadSetting } from '../editing/readSetting.ts';
import { useAccessEditor } from '../editing/useAccessEditor.ts';
import { aclGranteeLabel } from './aclGranteeLabel.ts';
import type { CannedAcl } from './aclOptions.ts';
import { describePublicAclGrants } from './describePublicAclGrants.ts';
import { usePutBucketAcl } from './usePutBucketAcl.ts';

/** The user saves one of them: a list by its name, or all grants of the new one. */
interface AclDraft {
  cannedAcl?: CannedAcl | undefined;
  grants: readonly AclGrant[];
}

export type ReadAcl = ReadSetting<{ acl: BucketAcl }>;

interface Edited extends ReadAcl {
  /** What the user is told once it is saved. */
  outcome: ToastRequest;
  failureTitle: string;
}

/** Edits the ACL of a bucket, once that was read. One that lets in people whom nobody knows is saved after a question. */
export function useAclEditor({ outcome, failureTitle, ...read }: Edited) {
  const { bucketName, data } = read;
  const editor = useAccessEditor({
    ...read,
    setting: 'acl',
    toValue: ({ acl }): AclDraft => ({ grants: acl.grants }),
    describe: ({ grants }) =>
      grants.map(({ grantee, permission }) => `${aclGranteeLabel(grantee)}: ${permission}`).join('\n'),
  });
  const put = usePutBucketAcl();
  const [broad, setBroad] = useState<AclChoice>();
  const saving = useSettingChange(
    async (acl: AclChoice) => {
      const isMade = await editor.replace((seen) => put({ bucketName, acl, seen: seen.grants }));
      setBroad(undefined);
      return isMade ? outcome : undefined;
    },
    { title: failureTitle, permission: 's3:PutBucketAcl' },
  );
  const save = (acl: AclChoice) => {
    if (describePublicAclGrants(acl).length === 0) return void saving.run(acl);
    saving.clearProblem();
    setBroad(acl);
  };

  const { value, seen, change } = editor;
  const found = cannedAclOf(data.acl) as CannedAcl | undefined;
  return {
    /** The name of the list that is chosen, or else of the one that the bucket has, if it has one. */
    cannedAcl: value.cannedAcl ?? found,
    chooseCannedAcl: (name: CannedAcl) => change({ ...value, cannedAcl: name === found ? undefined : name }),
    /** Missing while there is nothing to save. */
    saveCannedAcl: value.cannedAcl && (() => save({ cannedAcl: value.cannedAcl! })),

    grants: value.grants,
    changeGrants: (grants: readonly AclGrant[]) => change({ ...value, grants }),
    /** Missing while there is nothing to save. */
    saveGrants: value.grants === seen.grants ? undefined : () => save({ grants: value.grants }),

    isDirty: editor.isDirty,
    discard() {
      saving.clearProblem();
      editor.discard();
    },
    isPending: saving.isPending,
    problem: saving.problem,
    /** For the `BroadAccessQuestion`. */
    question: {
      bucketName,
      acl: broad,
      saving,
      onCancel() {
        setBroad(undefined);
        // The question has told of the problem.
        saving.clearProblem();
      },
    },
  };
}
