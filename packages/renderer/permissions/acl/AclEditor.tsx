import type { BucketAcl } from '@corvane/bridge/permissions/acl.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { CircleHelp } from 'lucide-react';
import { type ComponentProps, useId, useState } from 'react';
import { SettingChanges } from '../../bucket-settings/index.ts';
import { Button, ExactName, FieldHint, IconButton, InlineNotice } from '../../ui/index.ts';
import { AccessFooter } from '../editing/AccessFooter.tsx';
import { BroadAccessQuestion } from './BroadAccessQuestion.tsx';
import { CannedAclField } from './CannedAclField.tsx';
import { GrantList } from './GrantList.tsx';
import { useAclEditor } from './useAclEditor.ts';

interface Props extends Pick<Parameters<typeof useAclEditor>[0], 'bucketName' | 'data' | 'refetch'> {
  onClose: () => void;
}

/** Changes the ACL of a bucket, by the name of a usual one or grant by grant. */
export function AclEditor({ onClose, ...edited }: Props) {
  const { bucketName, data } = edited;
  const editor = useAclEditor({
    ...edited,
    outcome: {
      title: 'ACL Updated',
      message: `Successfully updated ACL for bucket '${visibleName(bucketName)}'.`,
    },
    failureTitle: 'Failed to Update ACL',
  });
  const [isCustom, setIsCustom] = useState(!editor.saveCannedAcl && editor.grants.length > 0);
  const [isTried, setIsTried] = useState(false);
  const save = isCustom ? editor.saveGrants : editor.saveCannedAcl;
  const isEmpty = isCustom && editor.grants.length === 0;
  return (
    <>
      <Owner {...data.acl.owner} />
      <SettingChanges>
        <AclTypeSwitch isCustom={isCustom} onChange={setIsCustom} />
        {isCustom ? (
          <GrantList grants={editor.grants} onChange={editor.changeGrants} />
        ) : (
          <CannedAclField label="Select Canned ACL" editor={editor} />
        )}
      </SettingChanges>
      {isTried && isEmpty && (
        <FieldHint variant="error">At least one grant is required for custom ACL.</FieldHint>
      )}
      {editor.problem && <InlineNotice variant="danger">{editor.problem}</InlineNotice>}
      <AccessFooter>
        <Button variant="outline" className="ml-auto" disabled={editor.isPending} onClick={onClose}>
          Cancel
        </Button>
        <Button
          disabled={!save}
          loading={editor.isPending}
          loadingText="Saving ACL…"
          onClick={() => {
            setIsTried(isEmpty);
            if (!isEmpty) save?.();
          }}
        >
          Save ACL
        </Button>
      </AccessFooter>
      <BroadAccessQuestion {...editor.question} />
    </>
  );
}

function Owner({ id, displayName }: BucketAcl['owner']) {
  const name = displayName || id;
  if (!name) return null;
  return (
    <div>
      <h3 className="font-medium">Bucket Owner</h3>
      <ExactName name={name} className="wrap-anywhere text-muted" />
    </div>
  );
}

function AclTypeSwitch({ isCustom, onChange }: { isCustom: boolean; onChange: (isCustom: boolean) => void }) {
  const id = useId();
  const choice = (label: string, value: boolean): ComponentProps<typeof Button> => ({
    'aria-pressed': value === isCustom,
    variant: value === isCustom ? 'secondary' : 'ghost',
    size: 'sm',
    children: label,
    onClick: () => onChange(value),
  });
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
      <div className="flex items-center gap-1">
        <h3 id={id} className="font-medium">
          ACL Type
        </h3>
        <IconButton
          compact
          label="About the types of ACL"
          title={
            <>
              <strong>Canned ACL:</strong> Pre-configured permission sets (e.g., Private, Public Read). Quick
              and easy.
              <br />
              <br />
              <strong>Custom ACL:</strong> Fine-grained control with specific grants for users, emails, or
              groups.
            </>
          }
        >
          <CircleHelp aria-hidden />
        </IconButton>
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms */}
      <div role="group" aria-labelledby={id} className="flex gap-px rounded-md border border-line p-px">
        <Button {...choice('Canned ACL', false)} />
        <Button {...choice('Custom ACL', true)} />
      </div>
    </div>
  );
}
