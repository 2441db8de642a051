/*
 * Lists the parts of a statement outside five known elements, names them in a sentence and prints
 * them as JSON, or renders nothing when there are none.
 */
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { FieldHint } from '../../ui/index.ts';
import type { PolicyStatement } from './policyText.ts';

/**
 * Names must match exactly, so `NotAction` or `NotPrincipal` counts as kept.
 */
const editable = ['Sid', 'Effect', 'Principal', 'Action', 'Resource'];

/** What a statement has that its form cannot change, such as a condition. */
export function KeptElements({ statement }: { statement: PolicyStatement }) {
  const kept = Object.entries(statement).filter(([name]) => !editable.includes(name));
  if (!kept.length) return null;
  // Gives "NotAction and Condition" for two names, and commas as well from three on.
  const names = new Intl.ListFormat('en').format(kept.map(([name]) => name));
  return (
    <section aria-label="Stays as it is" className="grid gap-1.5">
      <FieldHint>
        This statement also has {names}, which {kept.length === 1 ? 'stays as it is' : 'stay as they are'}.
        Edit the policy as text to change that.
      </FieldHint>
      <pre className="wrap-anywhere select-text whitespace-pre-wrap rounded-md border border-line bg-canvas p-3 font-mono text-code">
        {visibleText(kept.map(([name, value]) => `"${name}": ${JSON.stringify(value, null, 2)}`).join('\n'))}
      </pre>
    </section>
  );
}
