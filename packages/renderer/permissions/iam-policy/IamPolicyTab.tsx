/*
 * Lets the user pick a template, write policy JSON by hand, or view the result. One `text` in
 * component state serves both modes: typing changes only that, while `generate` overwrites it from
 * a template and a prefix. Edits by hand therefore last until the next template or prefix change,
 * and everything is gone once the tab unmounts.
 */
import { FileKey } from 'lucide-react';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { type SettingTabProps, TabFooter } from '../../bucket-settings/index.ts';
import { JsonTextHeader, PolicyTextField } from '../../json-text/index.ts';
import { Button, ModeSwitch, PageState, TextField } from '../../ui/index.ts';
import { policyFault } from '../policy-checks/policyFault.ts';
import { type IamPolicyTemplate, iamPolicyTemplates } from '../policy-templates/iamPolicyTemplates.ts';
import { PolicyTemplateInfo } from '../policy-templates/PolicyTemplateInfo.tsx';
import { PolicyTemplatePicker } from '../policy-templates/PolicyTemplatePicker.tsx';

/** Makes a policy for people and roles that are to reach the bucket. It is copied from here, and sent nowhere. */
export function IamPolicyTab({ bucketName, onClose }: SettingTabProps) {
  const [mode, setMode] = useState<'edit' | 'view'>('edit');
  // Kept after the choice because each change of the prefix generates from it again. While it is
  // undefined, neither its description nor the prefix field is shown.
  const [template, setTemplate] = useState<IamPolicyTemplate>();
  const [prefix, setPrefix] = useState('');
  // Comes from the template refusing its scope, apart from the fault of the JSON, which is worked
  // out from `text` on each render.
  const [prefixFault, setPrefixFault] = useState<string>();
  const [text, setText] = useState('');

  // The picker passes a new template with the current prefix, the prefix field the current
  // template with a new one. The parameter hides the state of the same name on purpose of timing:
  // after `setPrefix`, that state still has the old value in this render.
  const generate = (from: IamPolicyTemplate, prefix: string) => {
    setTemplate(from);
    setPrefix(prefix);
    try {
      setText(from.template({ bucketName, prefix }));
      setPrefixFault(undefined);
    } catch (error) {
      // Without this, the policy for the former prefix would stay and could be copied under the
      // new one. The refused prefix itself was set before the `try`, so the user can go on
      // correcting it.
      setText('');
      setPrefixFault(messageOf(error, 'Invalid policy scope'));
    }
  };

  // Shared by the header and the text field, so that both work on the same text. View mode leaves
  // out `onChange`, and with it the way to change the text.
  const field = {
    what: 'policy',
    text,
    ...(mode === 'edit'
      ? { label: 'IAM Policy JSON', onChange: setText }
      : { label: 'IAM Policy JSON (Read-only)' }),
  };
  return (
    <>
      <div className="flex grow flex-col gap-4">
        <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
          <ModeSwitch
            label="IAM policy"
            modes={{ edit: 'Edit', view: 'View' }}
            mode={mode}
            onChange={setMode}
          />
          {(mode === 'edit' || text) && (
            <JsonTextHeader {...field}>
              {mode === 'edit' && (
                <PolicyTemplatePicker
                  label="Select template..."
                  templates={iamPolicyTemplates}
                  align="end"
                  onChoose={(chosen) => generate(chosen, prefix)}
                />
              )}
            </JsonTextHeader>
          )}
        </div>
        {template && <PolicyTemplateInfo template={template} />}
        {mode === 'edit' && (
          <>
            {template?.supportsPrefix && (
              <TextField
                label="Object prefix"
                placeholder="docs/"
                value={prefix}
                onChange={(next) => generate(template, next)}
                fault={prefixFault}
                hint="Literal prefix, including any trailing slash. Empty means all objects in this bucket, except Prefix Access requires a prefix. Changing scope regenerates the JSON."
              />
            )}
            <PolicyTextField
              {...field}
              fault={text.trim() ? policyFault(text) : undefined}
              hasHeader={false}
              fills
            />
            {!text && (
              <p className="text-muted">Select a template above or enter a custom IAM policy JSON.</p>
            )}
          </>
        )}
        {mode === 'view' &&
          (text ? (
            <PolicyTextField {...field} hasHeader={false} fills />
          ) : (
            <PageState
              variant="empty"
              icon={<FileKey />}
              title="No policy generated yet."
              description="Select a template or enter a custom policy."
            />
          ))}
      </div>
      <TabFooter>
        <Button variant="outline" className="ml-auto" onClick={onClose}>
          Close
        </Button>
      </TabFooter>
    </>
  );
}
