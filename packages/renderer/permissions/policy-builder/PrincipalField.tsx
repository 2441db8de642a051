/*
 * Picks whom a statement is for: a type, and for all types but everyone a text with its values.
 * Both live in the caller's form; the only state here is a copy of the form as it first was, used
 * to restore values when the user switches types back.
 */
import { useState } from 'react';
import { ChoiceField } from '../../ui/index.ts';
import { LinesField } from './LinesField.tsx';
import type { PrincipalType } from './principals.ts';
import type { PolicyStatementForm } from './statementForm.ts';

const principalTypes: Record<PrincipalType, string> = {
  wildcard: 'Everyone (*)',
  aws: 'AWS Account/ARN',
  service: 'AWS Service',
  json: 'Other (JSON)',
};

/**
 * `wildcard` is missing because it takes no value; the check on the type below must rule it out
 * before this is indexed.
 */
const values = {
  aws: { label: 'Accounts or ARNs (one per line)', placeholder: 'arn:aws:iam::123456789012:root' },
  service: { label: 'Services (one per line)', placeholder: 'cloudfront.amazonaws.com' },
  json: { label: 'Principal as JSON', placeholder: '{"Federated": "cognito-identity.amazonaws.com"}' },
};

interface Props {
  form: PolicyStatementForm;
  /**
   * Appears at the choice while no type is picked, and at the text once one with values is.
   */
  fault: string | undefined;
  onChange: (changed: Partial<PolicyStatementForm>) => void;
}

/** Whom a statement is for. */
export function PrincipalField({ form, fault, onChange }: Props) {
  const { principalType, principalValue } = form;
  // The initial value counts only at mounting, so later edits do not alter it. Opened with AWS and
  // `123456789012`, a switch to a service empties the text, and switching back restores that
  // number, but not anything typed since.
  const [first] = useState(form);
  return (
    <div className="grid grid-cols-2 items-start gap-4">
      <ChoiceField
        label="Principal"
        choices={principalTypes}
        fault={principalType ? undefined : fault}
        value={principalType}
        placeholder="None yet"
        onChange={(type) =>
          // Who comes back to the type that it had finds its values again.
          onChange({
            principalType: type,
            principalValue: type === first.principalType ? first.principalValue : '',
          })
        }
      />
      {principalType && principalType !== 'wildcard' && (
        <LinesField
          {...values[principalType]}
          fault={fault}
          value={principalValue}
          onChange={(value) => onChange({ principalValue: value })}
        />
      )}
    </div>
  );
}
