import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Save } from 'lucide-react';
import { Button, InlineNotice } from '../../ui/index.ts';
import { ReadOnlyReason } from '../../workbench/index.ts';
import { DeleteButton } from '../editing/DeleteButton.tsx';
import { UnsavedChangesBar } from '../editing/UnsavedChangesBar.tsx';
import { type AccessCardProps, fillsInspector } from '../inspector/cardProps.ts';
import { CorsField } from './CorsField.tsx';
import { CorsReading } from './CorsReading.tsx';
import { type ReadCors, useCorsEditor } from './useCorsEditor.ts';

/** Which web pages may use a bucket. */
export function CorsPanel({ bucketName }: AccessCardProps) {
  return (
    <CorsReading bucketName={bucketName} className={fillsInspector}>
      {(read) => <CorsCard {...read} />}
    </CorsReading>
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
  const { isReadOnly, isSaving, isDeleting } = editor;
  return (
    <div className="flex min-w-0 flex-col gap-3">
      {isReadOnly && <ReadOnlyReason what="changing bucket settings" />}
      <CorsField
        editor={editor}
        onChange={isReadOnly ? undefined : editor.change}
        hasExample={!editor.hasRules}
        fills
      />
      {editor.isDirty && <UnsavedChangesBar label="CORS" onDiscard={editor.discard} />}
      {editor.problem && <InlineNotice variant="danger">{editor.problem}</InlineNotice>}
      <div className="flex flex-wrap gap-2">
        <DeleteButton
          disabled={isReadOnly || !editor.hasRules || isSaving}
          isDeleting={isDeleting}
          onDelete={editor.remove}
        />
        <Button
          className="ml-auto"
          disabled={isReadOnly || !editor.isDirty || isDeleting || editor.fault !== undefined}
          loading={isSaving}
          onClick={editor.save}
        >
          {!isSaving && <Save aria-hidden />}
          Save
        </Button>
      </div>
    </div>
  );
}
