import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { type ToastRequest, useToast } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { prettyJson } from '../editing/prettyJson.ts';
import { useAccessChange } from '../editing/useAccessChange.ts';
import { useAccessEditor } from '../editing/useAccessEditor.ts';
import { policyFault } from '../policy-checks/policyFault.ts';
import { placeholderSaveError } from '../policy-checks/policyPlaceholders.ts';
import type { BucketPolicyTemplate } from '../policy-templates/bucketPolicyTemplates.ts';
import { useDeleteBucketPolicy, usePutBucketPolicy } from './bucketPolicyChanges.ts';

interface PolicyData {
  /** `null` when the bucket has none. */
  policy: string | null;
}

/** How the user is told what came of a change. */
export interface PolicyTexts {
  saved: ToastRequest;
  deleted: ToastRequest;
  saveFailed: string;
  deleteFailed: string;
}

/** What was read of a bucket, and how that is done again. */
export interface ReadPolicy {
  bucketName: string;
  data: PolicyData;
  refetch: Parameters<typeof useAccessEditor<PolicyData, string>>[0]['refetch'];
}

interface Edited extends ReadPolicy {
  texts: PolicyTexts;
  /** Called once the policy was saved or deleted. */
  onChanged?: () => void;
}

export type PolicyEditor = ReturnType<typeof usePolicyEditor>;

/** The text of a bucket's policy as it is edited. A bucket without one has an empty text. */
export function usePolicyText(read: ReadPolicy) {
  return useAccessEditor({
    ...read,
    setting: 'policy',
    toValue: ({ policy }) => prettyJson(policy ?? ''),
    describe: (text) => text,
  });
}

/** Edits, saves and deletes the policy of a bucket, once that was read. */
export function usePolicyEditor({ texts, onChanged, ...read }: Edited) {
  const { bucketName, data } = read;
  const editor = usePolicyText(read);
  const text = editor.value;
  const { push } = useToast();
  const put = usePutBucketPolicy();
  const remove = useDeleteBucketPolicy();
  /** Why the text could not be saved as it stands; another text may be better. */
  const [refused, setRefused] = useState({ text: '', fault: '' });

  const saving = useAccessChange(
    async () => {
      deleting.clearProblem();
      const placeholders = placeholderSaveError(text);
      const fault = policyFault(text) ?? placeholders;
      if (fault) {
        setRefused({ text, fault });
        if (fault === placeholders)
          push({ variant: 'error', title: 'Placeholders not replaced', message: fault });
        return;
      }
      if (!(await editor.replace((seen) => put({ bucketName, policy: text, seen: seen || null })))) return;
      onChanged?.();
      return texts.saved;
    },
    { title: texts.saveFailed, permission: 's3:PutBucketPolicy' },
  );
  const deleting = useAccessChange(
    async () => {
      saving.clearProblem();
      if (!(await editor.replace((seen) => remove({ bucketName, seen: seen || null })))) return;
      onChanged?.();
      return texts.deleted;
    },
    { title: texts.deleteFailed, permission: 's3:DeleteBucketPolicy' },
  );

  const isRefused = refused.fault !== '' && refused.text === text;
  return {
    bucketName,
    text,
    change: editor.change,
    isDirty: editor.isDirty,
    discard: editor.discard,
    hasPolicy: data.policy !== null,
    /** The profile allows no changes. */
    isReadOnly: useReadOnlyProfileGuard(),
    /** The user has tried to save the text as it stands, and `fault` says why that cannot be. */
    isRefused,
    /** What keeps the text from being saved. An empty one is told only when the user tries to. */
    fault: isRefused ? refused.fault : text.trim() ? policyFault(text) : undefined,
    applyTemplate: ({ template }: BucketPolicyTemplate) => editor.change(template({ bucketName })),
    save: saving.run,
    isSaving: saving.isPending,
    remove: deleting.run,
    isDeleting: deleting.isPending,
    /** Why the last change was not made. */
    problem: saving.problem || deleting.problem,
    clearProblem() {
      saving.clearProblem();
      deleting.clearProblem();
    },
  };
}

/** What the Inspector's card and the policy workspace tell. */
export function inspectorPolicyTexts(bucketName: string): PolicyTexts {
  const name = visibleName(bucketName);
  return {
    saved: { title: 'Policy saved', message: `Saved bucket policy for '${name}'.` },
    deleted: { title: 'Policy deleted', message: `Removed bucket policy for '${name}'.` },
    saveFailed: 'Save failed',
    deleteFailed: 'Delete failed',
  };
}
