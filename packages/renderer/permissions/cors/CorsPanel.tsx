import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Braces, Save } from 'lucide-react';
import { SettingChanges } from '../../bucket-settings/index.ts';
import { Button, CopyButton, InlineNotice } from '../../ui/index.ts';
import { DeleteButton } from '../editing/DeleteButton.tsx';
import { UnsavedChangesBar } from '../editing/UnsavedChangesBar.tsx';
import type { AccessCardProps } from '../inspector/cardProps.ts';
import { CorsReading } from './CorsReading.tsx';
import { CorsTextField } from './CorsTextField.tsx';
import { type ReadCors, useCorsEditor } from './useCorsEditor.ts';

/** Which web pages may use a bucket. */
export function CorsPanel({ bucketName }: AccessCardProps) {
  return (
    <CorsReading bucketName={bucketName}>{(read) => <CorsCard key={bucketName} {...read} />}</CorsReading>
  );
}

function CorsCard(read: ReadCors) {
  const name = visibleName(read.bucketName);
  const editor = useCorsEditor({
    ...read,
    texts: {
      saved: { title: 'CORS updated', message: `Saved CORS for '${name}'.` },
      deleted: { title: 'CORS deleted', message: `Removed CORS for '${name}'.` },
      saveFailed: 'CORS save failed',
      deleteFailed: 'Delete failed',
    },
  });
  return (
    <>
      <div className="flex items-center justify-between">
        <Button variant="ghost" size="sm" disabled={editor.fault !== undefined} onClick={editor.format}>
          <Braces aria-hidden />
          Format
        </Button>
        <CopyButton label="Copy CORS rules" text={editor.text} />
      </div>
      <SettingChanges>
        <CorsTextField
          label="CORS Rules JSON"
          text={editor.text}
          onChange={editor.change}
          fault={editor.fault}
          hint={editor.hint}
        />
        {editor.isDirty && <UnsavedChangesBar label="CORS" onDiscard={editor.discard} />}
        {editor.problem && <InlineNotice variant="danger">{editor.problem}</InlineNotice>}
        <div className="flex flex-wrap gap-2">
          <DeleteButton
            disabled={!editor.hasRules || editor.isSaving}
            isDeleting={editor.isDeleting}
            onDelete={editor.remove}
          />
          <Button
            className="ml-auto"
            disabled={!editor.isDirty || editor.isDeleting || editor.fault !== undefined}
            loading={editor.isSaving}
            onClick={editor.save}
          >
            {!editor.isSaving && <Save aria-hidden />}
            Save
          </Button>
        </div>
      </SettingChanges>
    </>
  );
}
