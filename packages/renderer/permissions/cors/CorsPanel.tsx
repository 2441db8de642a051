/*
 * Draws the CORS rules of a bucket as a card that is edited in place. `CorsPanel` leaves loading
 * and read failures to `CorsReading`, and `CorsCard` is mounted only with rules that were read.
 * One editor then feeds the field, the bar for unsaved changes and both buttons, so they share its
 * text, problem and progress.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { InlineNotice } from '../../ui/index.ts';
import { ReadOnlyReason } from '../../workbench/index.ts';
import { CardDeleteButton } from '../editing/CardDeleteButton.tsx';
import { CardSaveButton } from '../editing/CardSaveButton.tsx';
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
  // Goes into the messages only; the requests take the unchanged `bucketName` out of `read`.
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
  // Leaves the field without a handler and disables Save. Otherwise Save needs a changed text
  // without a fault and no deletion under way, so `[{]` cannot be sent.
  const { isReadOnly } = editor;
  return (
    <div className="flex min-w-0 flex-col gap-3">
      {isReadOnly && <ReadOnlyReason what="changing bucket settings" />}
      <CorsField
        editor={editor}
        onChange={isReadOnly ? undefined : editor.change}
        hasExample={!editor.hasRules}
      />
      {editor.isDirty && <UnsavedChangesBar label="CORS" onDiscard={editor.discard} />}
      {editor.problem && <InlineNotice variant="danger">{editor.problem}</InlineNotice>}
      <div className="flex flex-wrap gap-2">
        <CardDeleteButton setting={editor} disabled={!editor.hasRules} />
        <CardSaveButton
          disabled={isReadOnly || !editor.isDirty || editor.isDeleting || editor.fault !== undefined}
          loading={editor.isSaving}
          onClick={editor.save}
        />
      </div>
    </div>
  );
}
