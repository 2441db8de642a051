import { visibleText } from '@corvane/bridge/visibleText.ts';
import { FieldHint } from '../../ui/index.ts';

/** A part of a statement that its form cannot change, such as a condition. */
export function KeptElement({ name, value }: { name: string; value: unknown }) {
  return (
    <section aria-label={name} className="grid gap-1.5">
      <h5 className="font-medium">{name}</h5>
      <pre className="wrap-anywhere select-text whitespace-pre-wrap rounded-md border border-line bg-canvas px-2.5 py-1.5 font-mono text-code">
        {visibleText(JSON.stringify(value, null, 2))}
      </pre>
      <FieldHint>This stays as it is. To change it, edit the policy as text.</FieldHint>
    </section>
  );
}
