/*
 * Shows one bucket's policy in three ways that share one draft. BucketPolicyTab waits for the
 * reading, then PolicyForm takes the text, its state and the save and delete actions from
 * usePolicyEditor. Typing and the builder both go through change, while a template goes through
 * applyTemplate. The form itself holds the chosen mode, the template last applied and whether a
 * builder statement is half done.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { FileText } from 'lucide-react';
import { useState } from 'react';
import { type SettingTabProps, TabFooter } from '../../bucket-settings/index.ts';
import { CopySettingButton, JsonTextHeader, PolicyTextField } from '../../json-text/index.ts';
import { Button, InlineNotice, ModeSwitch, ObstacleButton, PageState } from '../../ui/index.ts';
import { ReadOnlyReason } from '../../workbench/index.ts';
import { AccessProblem } from '../editing/AccessProblem.tsx';
import { TabDeleteButton } from '../editing/TabDeleteButton.tsx';
import { UnsavedChangesBar } from '../editing/UnsavedChangesBar.tsx';
import { PolicyBuilder } from '../policy-builder/PolicyBuilder.tsx';
import { PolicyViewSummary } from '../policy-builder/PolicyViewSummary.tsx';
import { canBuildPolicy } from '../policy-builder/policyStatements.ts';
import { PolicyRiskNotice } from '../policy-checks/PolicyRiskNotice.tsx';
import {
  type BucketPolicyTemplate,
  bucketPolicyTemplates,
} from '../policy-templates/bucketPolicyTemplates.ts';
import { PolicyTemplatePicker } from '../policy-templates/PolicyTemplatePicker.tsx';
import { PolicyReading } from './PolicyReading.tsx';
import { PolicyTextEditor } from './PolicyTextEditor.tsx';
import { type ReadPolicy, usePolicyEditor } from './usePolicyEditor.ts';

type Mode = 'edit' | 'builder' | 'view';

/** The policy of a bucket: as text, statement by statement, or to read. */
export function BucketPolicyTab({ bucketName, onClose, showTab }: SettingTabProps) {
  // The key gives each bucket its own PolicyForm, so a chosen mode, a template or a half-done
  // statement is not carried over when bucketName changes.
  return (
    <PolicyReading bucketName={bucketName} className="flex grow flex-col">
      {(read) => <PolicyForm key={bucketName} {...read} {...{ onClose, showTab }} />}
    </PolicyReading>
  );
}

function PolicyForm({
  onClose,
  showTab,
  ...read
}: ReadPolicy & Pick<SettingTabProps, 'onClose' | 'showTab'>) {
  // Meant for messages and the delete question. The editor and the builder get read.bucketName as
  // it is.
  const name = visibleName(read.bucketName);
  // Undefined means that nothing was chosen, and the mode then follows from the policy and the
  // draft.
  const [chosenMode, setMode] = useState<Mode>();
  const [template, setTemplate] = useState<BucketPolicyTemplate>();
  const [isComposing, setIsComposing] = useState(false);
  const editor = usePolicyEditor({
    ...read,
    texts: {
      saved: { title: 'Policy Updated', message: `Successfully updated policy for bucket '${name}'.` },
      deleted: {
        title: 'Policy Deleted',
        message: `Successfully deleted policy for bucket '${name}'.`,
      },
      saveFailed: 'Failed to Update Policy',
      deleteFailed: 'Failed to Delete Policy',
    },
    onChanged: () => {
      // Without a chosen mode, usualMode decides again: after a save there is a policy and no
      // draft, so 'view' opens; after a deletion there is no policy, so 'edit' does.
      setMode(undefined);
      setTemplate(undefined);
    },
  });
  const { text, hasPolicy, isDirty, isReadOnly, isSaving, isDeleting, fault } = editor;

  const canBuild = canBuildPolicy(text);
  const usualMode = hasPolicy && !isDirty ? 'view' : 'edit';
  // A choice of 'builder' holds only while the text can be built. With broken JSON it falls back
  // to 'edit', where the text can be corrected.
  const openMode = chosenMode === 'builder' && !canBuild ? 'edit' : (chosenMode ?? usualMode);
  // Read-only wins over any earlier choice, so neither the text editor nor the builder is rendered
  // then.
  const mode = isReadOnly ? 'view' : openMode;
  // One reason serves three places: it blocks the modes 'edit' and 'view' and the save button, as
  // leaving or saving would pass over the half-done statement.
  const unfinished = isComposing ? 'Finish or cancel the statement first.' : undefined;
  // Storing the current mode also turns a fallback into a choice. If 'builder' was chosen but the
  // text sent the user to 'edit', typing keeps 'edit' even when the JSON becomes readable again.
  const change = (next: string) => {
    // Who comes back to what the bucket has while typing goes on typing.
    setMode(mode);
    editor.change(next);
  };
  // Built once for two places: the footer shows it unless the delete question is open, and the
  // question shows it otherwise.
  const problem = (
    <AccessProblem problem={editor.problem} showPublicAccess={() => showTab('public-access-block')} />
  );

  // Save is disabled for an unchanged policy, but not when the bucket has none. With no policy and
  // no text it can still be pressed, and the editor then answers with a fault.
  return (
    <>
      {isReadOnly ? (
        <ReadOnlyReason what="changing bucket settings" />
      ) : (
        <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
          <ModeSwitch
            label="Bucket policy"
            modes={{ edit: 'Edit', builder: 'Builder', view: 'View' }}
            obstacles={{
              ...(!canBuild && { builder: 'The builder cannot read this text. Correct it first.' }),
              ...(unfinished && { edit: unfinished, view: unfinished }),
            }}
            mode={mode}
            onChange={setMode}
          />
          {mode === 'edit' && (
            <JsonTextHeader label="Policy JSON" what="policy" text={text} onChange={change}>
              <PolicyTemplatePicker
                label="Apply template..."
                templates={bucketPolicyTemplates}
                align="end"
                onChoose={(chosen) => {
                  setTemplate(chosen);
                  // This path does not run through change, so the mode has to be stored here as
                  // well.
                  setMode('edit');
                  editor.applyTemplate(chosen);
                }}
              />
            </JsonTextHeader>
          )}
          {mode === 'builder' && (
            <div className="ml-auto">
              <CopySettingButton what="policy" text={text} />
            </div>
          )}
        </div>
      )}

      {mode !== 'edit' && <PolicyRiskNotice text={text} />}
      {mode === 'edit' && <PolicyTextEditor editor={editor} template={template} onChange={change} />}
      {mode === 'builder' && (
        <>
          <PolicyBuilder
            bucketName={read.bucketName}
            text={text}
            onChange={change}
            onComposing={setIsComposing}
          />
          {fault && <InlineNotice variant="danger">{fault}</InlineNotice>}
        </>
      )}
      {mode === 'view' &&
        (text ? (
          <>
            <PolicyViewSummary text={text} />
            <PolicyTextField label="Raw JSON" text={text} />
          </>
        ) : (
          <PageState variant="empty" icon={<FileText />} title="No policy exists for this bucket." />
        ))}

      <TabFooter problem={!editor.isAsking && problem}>
        {hasPolicy && (
          <TabDeleteButton
            setting={editor}
            label="Delete Policy"
            title="Delete bucket policy?"
            confirmLabel="Delete policy"
            problem={problem}
          >
            This permanently removes the policy for <strong className="wrap-anywhere text-ink">{name}</strong>
            . All access rules defined in it are revoked immediately.
          </TabDeleteButton>
        )}
        {isDirty && (
          <UnsavedChangesBar
            label="policy"
            onDiscard={() => {
              // The template goes too, or its description would stand above a text that was not
              // made from it.
              setTemplate(undefined);
              editor.discard();
            }}
          />
        )}
        <Button variant="outline" className="ml-auto" disabled={isSaving || isDeleting} onClick={onClose}>
          Cancel
        </Button>
        {mode !== 'view' && (
          <ObstacleButton
            obstacle={unfinished}
            disabled={isDeleting || fault !== undefined || (hasPolicy && !isDirty)}
            loading={isSaving}
            loadingText="Saving policy…"
            onClick={editor.save}
          >
            Save Policy
          </ObstacleButton>
        )}
      </TabFooter>
    </>
  );
}
