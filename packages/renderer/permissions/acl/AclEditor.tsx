/*
 * Edits the ACL of one bucket in two modes that share one `useAclEditor`: a canned ACL picked by
 * name, or a list of single grants. The mode decides which of the editor's two save functions the
 * button calls, so only what is on screen gets saved. An ACL with broad access is held in
 * `editor.question` until the user confirms it in the dialog at the end.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { CircleHelp } from 'lucide-react';
import { useState } from 'react';
import { SettingChanges, TabFooter } from '../../bucket-settings/index.ts';
import { Button, FieldHint, IconButton, ModeSwitch } from '../../ui/index.ts';
import { AccessProblem } from '../editing/AccessProblem.tsx';
import { UnsavedChangesBar } from '../editing/UnsavedChangesBar.tsx';
import { AccountName } from './AccountName.tsx';
import { BroadAccessQuestion } from './BroadAccessQuestion.tsx';
import { CannedAclField } from './CannedAclField.tsx';
import { GrantList } from './GrantList.tsx';
import { type ReadAcl, useAclEditor } from './useAclEditor.ts';

interface Props extends ReadAcl {
  onClose: () => void;
  showPublicAccess: () => void;
}

/** Changes the ACL of a bucket, by the name of a usual one or grant by grant. */
export function AclEditor({ onClose, showPublicAccess, ...read }: Props) {
  const { bucketName, data } = read;
  const { owner } = data.acl;
  // Everything that was read goes on to the editor, together with the texts for success and
  // failure. Its `question` holds the ACL that waits for consent, and meanwhile the footer leaves
  // out `AccessProblem`, because the dialog shows problems in a place of its own.
  const editor = useAclEditor({
    ...read,
    outcome: {
      title: 'ACL Updated',
      message: `Successfully updated ACL for bucket '${visibleName(bucketName)}'.`,
    },
    failureTitle: 'Failed to Update ACL',
  });
  // Read on the first render only, so later edits do not switch the mode under the user. A bucket
  // with an owner's and a log delivery grant has no canned ACL to save and opens as custom; one
  // without grants opens as canned.
  const [isCustom, setIsCustom] = useState(!editor.saveCannedAcl && editor.grants.length > 0);
  const [isTried, setIsTried] = useState(false);
  // Undefined means that this mode has nothing to save, and disables the button. A choice made in
  // the other mode does not enable it.
  const save = isCustom ? editor.saveGrants : editor.saveCannedAcl;
  // Counts in custom mode alone: a canned ACL needs no grants in the list.
  const isEmpty = isCustom && editor.grants.length === 0;
  return (
    <>
      {(owner.id || owner.displayName) && (
        <div className="flex flex-wrap gap-x-4">
          <h3 className="font-medium">Bucket Owner</h3>
          <AccountName {...owner} className="flex flex-wrap items-baseline gap-x-3" />
        </div>
      )}
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <h3 className="flex items-center gap-1 font-medium">
          ACL Type
          <AboutAclTypes />
        </h3>
        <ModeSwitch
          label="ACL Type"
          modes={{ canned: 'Canned ACL', custom: 'Custom ACL' }}
          mode={isCustom ? 'custom' : 'canned'}
          onChange={(mode) => setIsCustom(mode === 'custom')}
        />
      </div>
      <SettingChanges>
        {isCustom ? (
          <GrantList grants={editor.grants} onChange={editor.changeGrants} />
        ) : (
          <CannedAclField label="Select Canned ACL" editor={editor} />
        )}
      </SettingChanges>
      {isTried && isEmpty && (
        <FieldHint variant="error">At least one grant is required for custom ACL.</FieldHint>
      )}
      <TabFooter
        problem={
          !editor.question.acl && (
            <AccessProblem problem={editor.problem} showPublicAccess={showPublicAccess} />
          )
        }
      >
        {editor.isDirty && <UnsavedChangesBar label="ACL" onDiscard={editor.discard} />}
        <Button variant="outline" className="ml-auto" disabled={editor.isPending} onClick={onClose}>
          Cancel
        </Button>
        <Button
          disabled={!save}
          loading={editor.isPending}
          loadingText="Saving ACL…"
          onClick={() => {
            // Remembers whether this click met an empty list. The hint also needs `isEmpty`, so it
            // goes away as soon as a grant is added, without another click.
            setIsTried(isEmpty);
            // An empty list is never sent. The optional call is for the type: without a `save` the
            // button is disabled.
            if (!isEmpty) save?.();
          }}
        >
          Save ACL
        </Button>
      </TabFooter>
      <BroadAccessQuestion {...editor.question} showPublicAccess={showPublicAccess} />
    </>
  );
}

function AboutAclTypes() {
  return (
    <IconButton
      compact
      label="About the types of ACL"
      title={
        <>
          <strong>Canned ACL:</strong> Pre-configured permission sets (e.g., Private, Public Read). Quick and
          easy.
          <br />
          <br />
          <strong>Custom ACL:</strong> Fine-grained control with specific grants for users, emails, or groups.
        </>
      }
    >
      <CircleHelp aria-hidden />
    </IconButton>
  );
}
