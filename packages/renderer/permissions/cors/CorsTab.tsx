import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { type SettingTabProps, TabFooter } from '../../bucket-settings/index.ts';
import { Button, ConfirmDialog, InlineNotice } from '../../ui/index.ts';
import { ReadOnlyReason } from '../../workbench/index.ts';
import { ModeSwitch } from '../editing/ModeSwitch.tsx';
import { UnsavedChangesBar } from '../editing/UnsavedChangesBar.tsx';
import { CorsField, CorsTextHeader } from './CorsField.tsx';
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
  const [chosenMode, setMode] = useState<'edit' | 'view'>();
  const [isAsking, setIsAsking] = useState(false);
  const editor = useCorsEditor({
    ...read,
    texts: {
      saved: { title: 'Success', message: 'CORS configuration updated.' },
      deleted: { title: 'Success', message: 'CORS configuration deleted.' },
      saveFailed: 'Error',
      deleteFailed: 'Error',
    },
    onChanged: () => {
      setMode(undefined);
      setIsAsking(false);
    },
  });
  const { hasRules, isDirty, isReadOnly, isSaving, isDeleting } = editor;
  const usualMode = hasRules && !isDirty ? 'view' : 'edit';
  const mode = isReadOnly ? 'view' : (chosenMode ?? usualMode);
  const change = (text: string) => {
    // Who comes back to what the bucket has while typing goes on typing.
    setMode('edit');
    editor.change(text);
  };
  const onChange = mode === 'edit' ? change : undefined;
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
          <CorsTextHeader editor={editor} onChange={onChange} />
        </div>
      )}
      <CorsField key={mode} editor={editor} onChange={onChange} hasHeader={isReadOnly} fills />
      <TabFooter problem={!isAsking && problem}>
        <Button
          variant="outline"
          className="text-danger"
          disabled={isReadOnly || !hasRules || isSaving}
          loading={isDeleting}
          loadingText="Deleting..."
          onClick={() => {
            editor.clearProblem();
            setIsAsking(true);
          }}
        >
          Delete CORS
        </Button>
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
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setIsAsking}
        title="Delete CORS configuration?"
        description={
          <>
            This permanently removes the CORS configuration for{' '}
            <strong className="wrap-anywhere text-ink">{visibleName(read.bucketName)}</strong>.
          </>
        }
        confirmLabel="Delete CORS"
        pendingLabel="Deleting…"
        isPending={isDeleting}
        onConfirm={editor.remove}
      >
        {problem}
      </ConfirmDialog>
    </>
  );
}
