/*
 * Shows the CORS rules of a bucket in a tab that switches between viewing and editing.
 * `CorsReading` mounts `CorsForm` once the rules were read. The form derives its mode from the
 * profile, the user's choice and the state of the editor, and the mode in turn decides whether
 * header and field get a handler and whether Save is drawn.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { type SettingTabProps, TabFooter } from '../../bucket-settings/index.ts';
import { JsonTextHeader } from '../../json-text/index.ts';
import { Button, InlineNotice, ModeSwitch } from '../../ui/index.ts';
import { ReadOnlyReason } from '../../workbench/index.ts';
import { TabDeleteButton } from '../editing/TabDeleteButton.tsx';
import { UnsavedChangesBar } from '../editing/UnsavedChangesBar.tsx';
import { CorsField, corsText } from './CorsField.tsx';
import { CorsReading } from './CorsReading.tsx';
import { type ReadCors, useCorsEditor } from './useCorsEditor.ts';

/** Which web pages may use a bucket. */
export function CorsTab({ bucketName, onClose }: Pick<SettingTabProps, 'bucketName' | 'onClose'>) {
  return (
    <CorsReading bucketName={bucketName} className="flex grow flex-col">
      {(read) => <CorsForm {...read} onClose={onClose} />}
    </CorsReading>
  );
}

function CorsForm({ onClose, ...read }: ReadCors & { onClose: () => void }) {
  // Undefined as long as nobody has chosen, in which case `usualMode` decides.
  const [chosenMode, setMode] = useState<'edit' | 'view'>();
  const editor = useCorsEditor({
    ...read,
    texts: {
      saved: { title: 'Success', message: 'CORS configuration updated.' },
      deleted: { title: 'Success', message: 'CORS configuration deleted.' },
      saveFailed: 'Error',
      deleteFailed: 'Error',
    },
    // Forgets the choice, so that saved rules are shown in view mode, while a deletion, which
    // leaves no rules, ends in edit mode.
    onChanged: () => setMode(undefined),
  });
  const { hasRules, isDirty, isReadOnly, isSaving, isDeleting } = editor;
  // One stored rule and no edits give 'view'. The same rule with an unsaved edit gives 'edit', as
  // does a bucket without rules.
  const usualMode = hasRules && !isDirty ? 'view' : 'edit';
  // Read-only comes first, so that neither a choice nor an empty bucket can open the editor.
  const mode = isReadOnly ? 'view' : (chosenMode ?? usualMode);
  // Typing the character that restores the stored text makes `isDirty` false and `usualMode`
  // 'view'. Without a choice, `key={mode}` would then mount another field, one without a handler.
  const change = (text: string) => {
    // Who comes back to what the bucket has while typing goes on typing.
    setMode('edit');
    editor.change(text);
  };
  // The missing handler is what turns both the header and the field read-only.
  const onChange = mode === 'edit' ? change : undefined;
  // Handed to the footer and to the delete question. The footer leaves it out while the question
  // is open, so it is not shown twice.
  const problem = editor.problem && <InlineNotice variant="danger">{editor.problem}</InlineNotice>;
  return (
    <>
      {isReadOnly ? (
        <ReadOnlyReason what="changing bucket settings" />
      ) : (
        <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
          <ModeSwitch
            label="CORS configuration"
            modes={{ edit: 'Edit', view: 'View' }}
            mode={mode}
            onChange={setMode}
          />
          <JsonTextHeader {...corsText(editor.text, onChange)} />
        </div>
      )}
      <CorsField key={mode} editor={editor} onChange={onChange} hasHeader={isReadOnly} />
      <TabFooter problem={!editor.isAsking && problem}>
        <TabDeleteButton
          setting={editor}
          disabled={!hasRules}
          label="Delete CORS"
          title="Delete CORS configuration?"
          confirmLabel="Delete CORS"
          problem={problem}
        >
          This permanently removes the CORS configuration for{' '}
          <strong className="wrap-anywhere text-ink">{visibleName(read.bucketName)}</strong>.
        </TabDeleteButton>
        {isDirty && <UnsavedChangesBar label="CORS" onDiscard={editor.discard} />}
        <Button variant="outline" className="ml-auto" disabled={isSaving || isDeleting} onClick={onClose}>
          Close
        </Button>
        {mode === 'edit' && (
          <Button
            disabled={!isDirty || isDeleting || editor.fault !== undefined}
            loading={isSaving}
            loadingText="Saving CORS…"
            onClick={editor.save}
          >
            Save CORS
          </Button>
        )}
      </TabFooter>
    </>
  );
}
