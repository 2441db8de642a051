import { useState } from 'react';
import { prettyJson } from '../../json-text/index.ts';
import { useToast } from '../../ui/index.ts';
import type { ReadSetting } from '../editing/readSetting.ts';
import { useAccessEditor } from '../editing/useAccessEditor.ts';
import { type ChangeTexts, useTextSetting } from '../editing/useTextSetting.ts';
import { policyFault } from '../policy-checks/policyFault.ts';
import { placeholderSaveError } from '../policy-checks/policyPlaceholders.ts';
import type { BucketPolicyTemplate } from '../policy-templates/bucketPolicyTemplates.ts';
import { useDeleteBucketPolicy, usePutBucketPolicy } from './bucketPolicyChanges.ts';

/** `null` when the bucket has none. */
export type ReadPolicy = ReadSetting<{ policy: string | null }>;

interface Edited extends ReadPolicy {
  texts: ChangeTexts;
  /** Called once the policy was saved or deleted. */
  onChanged?: () => void;
}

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
  const changes = useTextSetting({
    editor,
    texts,
    onChanged,
    put: (seen) => put({ bucketName, policy: text, seen: seen || null }),
    remove: (seen) => remove({ bucketName, seen: seen || null }),
    permissions: { put: 's3:PutBucketPolicy', remove: 's3:DeleteBucketPolicy' },
  });

  /** Why the text could not be saved as it stands; another text may be better. */
  const [refused, setRefused] = useState({ text: '', fault: '' });
  const isRefused = refused.fault !== '' && refused.text === text;
  const save = async () => {
    const placeholders = placeholderSaveError(text);
    const fault = policyFault(text) ?? placeholders;
    if (!fault) return changes.save();
    changes.clearProblem();
    setRefused({ text, fault });
    if (fault === placeholders)
      push({ variant: 'error', title: 'Placeholders not replaced', message: fault });
  };
  return {
    ...changes,
    save,
    hasPolicy: data.policy !== null,
    /** The user has tried to save the text as it stands, and `fault` says why that cannot be. */
    isRefused,
    /** What keeps the text from being saved. An empty one is told only when the user tries to. */
    fault: isRefused ? refused.fault : text.trim() ? policyFault(text) : undefined,
    applyTemplate: ({ template }: BucketPolicyTemplate) => editor.change(template({ bucketName })),
  };
}
