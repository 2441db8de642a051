/*
 * Edits the policy in one narrow column, where text, template picker, risks and problems all show
 * at once, without modes. The state and the actions come from usePolicyEditor, and typing and
 * templates change the same draft. Saving needs a draft without a fault, while deleting needs a
 * policy in the bucket. For the builder the user is sent on through openFullEditor.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { ReactNode } from 'react';
import { PolicyTextField } from '../../json-text/index.ts';
import { Button, InlineNotice } from '../../ui/index.ts';
import { inspectorStore } from '../../window/index.ts';
import { ReadOnlyReason } from '../../workbench/index.ts';
import { AccessProblem } from '../editing/AccessProblem.tsx';
import { CardDeleteButton } from '../editing/CardDeleteButton.tsx';
import { CardSaveButton } from '../editing/CardSaveButton.tsx';
import { UnsavedChangesBar } from '../editing/UnsavedChangesBar.tsx';
import type { AccessCardProps } from '../inspector/cardProps.ts';
import { PolicyRiskNotice } from '../policy-checks/PolicyRiskNotice.tsx';
import { bucketPolicyTemplates } from '../policy-templates/bucketPolicyTemplates.ts';
import { PolicyTemplatePicker } from '../policy-templates/PolicyTemplatePicker.tsx';
import { type ReadPolicy, usePolicyEditor } from './usePolicyEditor.ts';

interface Props extends ReadPolicy, Pick<AccessCardProps, 'openFullEditor'> {
  /** Stands beside the templates. */
  children?: ReactNode;
}

/** Edits the policy of a bucket in the Inspector, with all the height that there is. */
export function InspectorPolicyEditor({ openFullEditor, children, ...read }: Props) {
  const name = visibleName(read.bucketName);
  // No onChanged is passed, since this component keeps no state of its own that a save or deletion
  // would have to reset.
  const editor = usePolicyEditor({
    ...read,
    texts: {
      saved: { title: 'Policy saved', message: `Saved bucket policy for '${name}'.` },
      deleted: { title: 'Policy deleted', message: `Removed bucket policy for '${name}'.` },
      saveFailed: 'Save failed',
      deleteFailed: 'Delete failed',
    },
  });
  const { text, hasPolicy, isReadOnly, fault } = editor;
  // The notice about a missing policy needs both no policy and no text, so it goes away with the
  // first character or template and returns when the draft is discarded. Leaving out onChange for
  // a read-only profile gives the text field no way to report edits. Save also requires isDirty
  // here, so an empty, untouched field cannot be saved.
  return (
    <div className="@container flex h-full min-w-0 flex-col gap-3">
      {isReadOnly && <ReadOnlyReason what="changing bucket settings" />}
      <div className="flex items-center justify-between gap-2 empty:hidden">
        {!isReadOnly && (
          <PolicyTemplatePicker
            label="Insert template…"
            templates={bucketPolicyTemplates}
            onChoose={editor.applyTemplate}
          />
        )}
        {children}
      </div>
      {!hasPolicy && !text && (
        <InlineNotice>
          No bucket policy is attached to <strong>{name}</strong>.
          {!isReadOnly && ' Pick a template above or paste JSON to create one.'}
        </InlineNotice>
      )}
      <PolicyTextField
        label="Bucket policy JSON"
        text={text}
        {...(!isReadOnly && { onChange: editor.change })}
        fault={fault}
        fills
      />
      {editor.isDirty && <UnsavedChangesBar label="policy" onDiscard={editor.discard} />}
      <PolicyRiskNotice text={text} />
      <AccessProblem problem={editor.problem} showPublicAccess={showPublicAccess} />
      <div className="flex flex-wrap items-center gap-2">
        {hasPolicy && <CardDeleteButton setting={editor} />}
        <CardSaveButton
          disabled={isReadOnly || !editor.isDirty || editor.isDeleting || fault !== undefined}
          loading={editor.isSaving}
          onClick={editor.save}
        />
      </div>
      <Button
        variant="link"
        size="sm"
        className="h-auto self-start whitespace-normal text-left"
        onClick={() => openFullEditor('policy')}
      >
        Open full editor (builder + IAM)
      </Button>
    </div>
  );
}

/** Without the question for unsaved edits: the policy waits, and can be saved afterwards. */
function showPublicAccess(): void {
  // Nothing from the component is needed, as the Inspector's tab is kept in the shared store.
  // BucketPolicyTab has its showTab prop for the same step.
  inspectorStore.setState({ permissionsTab: 'pab' });
}
