/*
 * Lets the user fill in a new statement or change an existing one. The statement becomes a draft
 * of form fields, the draft is checked, and on submit it is turned back into a statement together
 * with the edited original. Elements the fields cannot express are shown read-only, either in
 * place of the matching field or at the end.
 */
import { SettingForm, useCheckedForm, useDraft } from '../../bucket-settings/index.ts';
import { ChoiceField, TextField } from '../../ui/index.ts';
import { ActionsField } from './ActionsField.tsx';
import { KeptElement } from './KeptElement.tsx';
import { LinesField } from './LinesField.tsx';
import { PrincipalField } from './PrincipalField.tsx';
import type { PolicyStatement } from './policyStatements.ts';
import {
  faultsOf,
  type PolicyStatementForm,
  policyStatementFromForm,
  policyStatementToForm,
} from './statementForm.ts';

const effects = { Allow: 'Allow', Deny: 'Deny' };

interface Props {
  bucketArn: string;
  /** Missing for a new one. */
  edited?: PolicyStatement;
  onSubmit: (statement: PolicyStatement) => void;
  onCancel: () => void;
}

/** What the user fills in for a statement, or changes in one. */
export function StatementForm({ bucketArn, edited, onSubmit, onCancel }: Props) {
  const objects = `${bucketArn}/*`;
  const [form, change] = useDraft<PolicyStatementForm>(
    policyStatementToForm(edited ?? { Effect: 'Allow', Principal: '*', Resource: objects }),
  );
  // The original goes along to both the check and the conversion, since the form alone does not
  // hold the elements it cannot edit.
  const { faults, submit } = useCheckedForm(faultsOf(form, edited), () =>
    onSubmit(policyStatementFromForm(form, edited)),
  );
  // Gives undefined when the statement lacks the element, which lets `??` below fall through to
  // the editable field. An element whose value is null still counts as present.
  const kept = (name: string) =>
    edited && name in edited ? <KeptElement key={name} name={name} value={edited[name]} /> : undefined;
  return (
    <SettingForm
      title={edited ? 'Edit Statement' : 'New Statement'}
      submitLabel={edited ? 'Update Statement' : 'Add Statement'}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <div className="grid grid-cols-2 items-start gap-4">
        <TextField
          label="Statement ID (Sid) — optional"
          placeholder="e.g., AllowPublicRead"
          value={form.sid}
          onChange={(sid) => change({ sid })}
        />
        <ChoiceField
          label="Effect"
          choices={effects}
          value={form.effect}
          onChange={(effect) => change({ effect })}
        />
      </div>
      {kept('NotPrincipal') ?? <PrincipalField form={form} fault={faults.principal} onChange={change} />}
      {kept('NotAction') ?? <ActionsField form={form} fault={faults.actions} onChange={change} />}
      {kept('NotResource') ?? (
        <LinesField
          label="Resource ARNs (one per line)"
          fault={faults.resources}
          placeholder={objects}
          value={form.resources}
          onChange={(resources) => change({ resources })}
        />
      )}
      {edited && otherElements(edited).map(kept)}
    </SettingForm>
  );
}

/** What stands in a statement beside what the form has a place for. */
function otherElements(statement: PolicyStatement): readonly string[] {
  // Each pair has one place in the form, and the `Not` variant takes it if present. With
  // `NotAction`, `Resource` and `Condition`, the parts are `Principal`, `NotAction` and
  // `Resource`, which leaves `Condition` to be shown at the end.
  const parts = ['Principal', 'Action', 'Resource'].map((name) =>
    `Not${name}` in statement ? `Not${name}` : name,
  );
  // Should a statement have both `Action` and `NotAction`, `Action` lands here, so it is still
  // displayed.
  return Object.keys(statement).filter((name) => !['Sid', 'Effect', ...parts].includes(name));
}
