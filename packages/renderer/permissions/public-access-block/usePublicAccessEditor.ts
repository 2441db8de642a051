/*
 * Connects the settings read from a bucket with their editing and saving, for both the card and
 * the tab. The read config becomes four plain booleans, useAccessEditor tracks changes to them,
 * and saving sends the full set together with the state the user had seen.
 */
import type { PublicAccessBlock } from '@corvane/bridge/permissions/publicAccessBlock.ts';
import { useSettingChange } from '../../bucket-settings/index.ts';
import type { ToastRequest } from '../../ui/index.ts';
import type { ReadSetting } from '../editing/readSetting.ts';
import { useAccessEditor } from '../editing/useAccessEditor.ts';
import { type PublicAccessFlag, publicAccessSwitches } from './publicAccessSwitches.ts';
import { usePutPublicAccessBlock } from './usePutPublicAccessBlock.ts';

/** `null` when the bucket has no such setting, which is as if all were off. */
export type ReadPublicAccess = ReadSetting<{ config: PublicAccessBlock | null }>;

interface Edited extends ReadPublicAccess {
  /** What the user is told once it is saved. */
  outcome: ToastRequest;
  failureTitle: string;
}

/** Edits what a bucket refuses of rights for everybody, once that was read. */
export function usePublicAccessEditor({ outcome, failureTitle, ...read }: Edited) {
  const { bucketName } = read;
  const { value: flags, ...editor } = useAccessEditor({
    ...read,
    setting: 'pab',
    // Missing flags become false, so a config of null and one with all flags off compare as equal.
    toValue: ({ config }) => ({
      BlockPublicAcls: config?.BlockPublicAcls ?? false,
      IgnorePublicAcls: config?.IgnorePublicAcls ?? false,
      BlockPublicPolicy: config?.BlockPublicPolicy ?? false,
      RestrictPublicBuckets: config?.RestrictPublicBuckets ?? false,
    }),
    // Gives one line for each flag, such as "Block public ACLs: on".
    describe: (now) =>
      publicAccessSwitches.map(({ flag, label }) => `${label}: ${now[flag] ? 'on' : 'off'}`).join('\n'),
  });
  const put = usePutPublicAccessBlock();
  // The outcome is returned only when replace reports success; otherwise there is nothing to
  // announce.
  const saving = useSettingChange(
    async () =>
      (await editor.replace((seen) => put({ bucketName, config: flags, seen }))) ? outcome : undefined,
    { title: failureTitle, permission: 's3:PutBucketPublicAccessBlock' },
  );
  return {
    flags,
    change: (flag: PublicAccessFlag, isOn: boolean) => editor.change({ ...flags, [flag]: isOn }),
    isDirty: editor.isDirty,
    // Clears the failed save's message too, since it was about edits that are now gone.
    discard() {
      saving.clearProblem();
      editor.discard();
    },
    save: saving.run,
    isSaving: saving.isPending,
    problem: saving.problem,
  };
}
