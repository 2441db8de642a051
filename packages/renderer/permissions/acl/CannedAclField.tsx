import { ChoiceField } from '../../ui/index.ts';
import { bucketCannedAclOptions, type CannedAcl } from './aclOptions.ts';
import type { useAclEditor } from './useAclEditor.ts';

interface Props {
  label: string;
  editor: Pick<ReturnType<typeof useAclEditor>, 'cannedAcl' | 'chooseCannedAcl' | 'grants'>;
  /** The canned ACLs that are offered beside the one that the bucket has; all unless given. */
  offered?: readonly CannedAcl[];
}

/** Chooses an ACL by its name. */
export function CannedAclField({ label, editor, offered }: Props) {
  const { cannedAcl, chooseCannedAcl, grants } = editor;
  const choices = Object.entries(bucketCannedAclOptions).filter(
    ([name]) => !offered || name === cannedAcl || offered.includes(name as CannedAcl),
  );
  return (
    <ChoiceField<CannedAcl>
      label={label}
      choices={Object.fromEntries(choices) as typeof bucketCannedAclOptions}
      placeholder={grants.length ? 'Custom grants' : 'No grants'}
      value={cannedAcl ?? ''}
      onChange={chooseCannedAcl}
    />
  );
}
