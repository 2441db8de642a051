import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Braces } from 'lucide-react';
import { useState } from 'react';
import { SettingChanges, type SettingTabProps } from '../../bucket-settings/index.ts';
import { Button, ConfirmDialog, InlineNotice } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { AccessFooter } from '../editing/AccessFooter.tsx';
import { ModeSwitch } from '../editing/ModeSwitch.tsx';
import { CorsReading } from './CorsReading.tsx';
import { CorsTextField } from './CorsTextField.tsx';
import { type ReadCors, useCorsEditor } from './useCorsEditor.ts';

/** Which web pages may use a bucket. */
export function CorsTab({ bucketName, onClose }: SettingTabProps) {
  return (
    <CorsReading bucketName={bucketName}>{(read) => <CorsForm {...read} onClose={onClose} />}</CorsReading>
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
  const isReadOnly = useReadOnlyProfileGuard();
  const isBusy = editor.isSaving || editor.isDeleting;
  const mode = chosenMode ?? (editor.hasRules && !editor.isDirty ? 'view' : 'edit');
  return (
    <>
      <div className="flex items-center gap-2">
        <ModeSwitch
          label="CORS rules"
          modes={{ edit: 'Edit', view: 'View' }}
          mode={mode}
          onChange={setMode}
        />
        {mode === 'edit' && (
          <Button variant="ghost" size="sm" disabled={editor.fault !== undefined} onClick={editor.format}>
            <Braces aria-hidden />
            Format JSON
          </Button>
        )}
      </div>
      {mode === 'view' ? (
        <CorsTextField label="CORS Rules JSON (Read-only)" text={editor.text} />
      ) : (
        <SettingChanges>
          <CorsTextField
            label="CORS Rules JSON"
            text={editor.text}
            onChange={(text) => {
              setMode('edit');
              editor.change(text);
            }}
            fault={editor.fault}
            hint={editor.hint}
          />
        </SettingChanges>
      )}
      {editor.problem && <InlineNotice variant="danger">{editor.problem}</InlineNotice>}
      <AccessFooter>
        <Button
          variant="destructive"
          className="mr-auto"
          disabled={isReadOnly || !editor.hasRules || isBusy}
          onClick={() => setIsAsking(true)}
        >
          Delete CORS
        </Button>
        <Button variant="outline" onClick={onClose}>
          Close
        </Button>
        {mode === 'edit' && (
          <Button
            disabled={isReadOnly || editor.isDeleting || editor.fault !== undefined}
            loading={editor.isSaving}
            loadingText="Saving CORS…"
            onClick={editor.save}
          >
            Save CORS
          </Button>
        )}
      </AccessFooter>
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
        isPending={editor.isDeleting}
        onConfirm={editor.remove}
      >
        {editor.problem && <InlineNotice variant="danger">{editor.problem}</InlineNotice>}
      </ConfirmDialog>
    </>
  );
}
