import { jsonFault } from '../../json-text/index.ts';
import { textsOf } from '../policy-checks/listOf.ts';
import { iamActionOptions } from './iamActionOptions.ts';
import type { PolicyStatement } from './policyStatements.ts';
import { type PrincipalType, readPrincipal } from './principals.ts';

/** What the user fills in for a statement. */
export interface PolicyStatementForm {
  sid: string;
  effect: string;
  /** Empty for a statement without a `Principal`. */
  principalType: PrincipalType | '';
  /** One on each line, or JSON. */
  principalValue: string;
  /** The chosen actions of `iamActionOptions`. */
  actions: readonly string[];
  /** All others, with commas between them. */
  customAction: string;
  /** One on each line. */
  resources: string;
}

/** A statement as the form shows it. */
export function policyStatementToForm(statement: PolicyStatement): PolicyStatementForm {
  const { Sid, Effect, Principal, Action, Resource } = statement;
  const { type, values } = readPrincipal(Principal);
  const actions = textsOf(Action);
  return {
    sid: textsOf(Sid).join(),
    effect: textsOf(Effect).join(),
    principalType: Principal === undefined ? '' : type,
    principalValue: type === 'json' ? (JSON.stringify(Principal, null, 2) ?? '') : values.join('\n'),
    actions: actions.filter(isOption),
    customAction: actions.filter((action) => !isOption(action)).join(', '),
    resources: textsOf(Resource).join('\n'),
  };
}

/** The statement that was edited, with what the user has changed in the form. All else in it stays as it is. */
export function policyStatementFromForm(
  form: PolicyStatementForm,
  edited: PolicyStatement = {},
): PolicyStatement {
  const before = elementsOf(policyStatementToForm(edited));
  const changed = Object.entries(elementsOf(form)).filter(
    ([name, value]) => JSON.stringify(value) !== JSON.stringify(before[name]),
  );
  return { ...edited, ...Object.fromEntries(changed) };
}

/** What is missing or wrong in a form, by field. What the statement names by its opposite is not missing. */
export function faultsOf(form: PolicyStatementForm, edited: PolicyStatement = {}) {
  const { Action, Resource } = elementsOf({ ...form, principalType: '' });
  return {
    principal: 'NotPrincipal' in edited ? undefined : principalFault(form),
    actions: !Action && !('NotAction' in edited) ? 'At least one action is required' : undefined,
    resources: !Resource && !('NotResource' in edited) ? 'At least one resource is required' : undefined,
  };
}

function principalFault({ principalType, principalValue }: PolicyStatementForm): string | undefined {
  if (!principalType) return 'Choose whom the statement is for';
  if (principalType === 'json') return jsonFault(principalValue);
  return principalType === 'wildcard' || principalValue.trim() ? undefined : 'At least one is required';
}

/** Elements that the form leaves out are `undefined`, so that they are not written. */
function elementsOf(form: PolicyStatementForm): PolicyStatement {
  return {
    Effect: form.effect || undefined,
    Principal: principalOf(form),
    Action: oneOrList([...form.actions, ...partsOf(form.customAction, ',')]),
    Resource: oneOrList(partsOf(form.resources, '\n')),
    Sid: form.sid.trim() || undefined,
  };
}

function principalOf({ principalType, principalValue }: PolicyStatementForm): unknown {
  const listed = oneOrList(partsOf(principalValue, '\n'));
  switch (principalType) {
    case 'wildcard':
      return '*';
    case 'aws':
      return { AWS: listed };
    case 'service':
      return { Service: listed };
    case 'json':
      return JSON.parse(principalValue);
    default:
      return undefined;
  }
}

function isOption(action: string): boolean {
  return Object.hasOwn(iamActionOptions, action);
}

function partsOf(text: string, separator: string): readonly string[] {
  const parts = text.split(separator).map((part) => part.trim());
  return parts.filter(Boolean);
}

function oneOrList(values: readonly string[]): string | readonly string[] | undefined {
  return values.length > 1 ? values : values[0];
}
