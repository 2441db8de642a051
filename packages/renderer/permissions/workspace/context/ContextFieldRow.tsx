import { CopyButton, ExactName } from '../../../ui/index.ts';

/** A name to copy into a policy, whole, under what it is called. */
export function ContextFieldRow({ label, text }: { label: string; text: string }) {
  return (
    <div className="flex items-start gap-1 py-1">
      <div className="wrap-anywhere min-w-0 flex-1">
        <div className="text-muted text-xs">{label}</div>
        <ExactName name={text} />
      </div>
      <CopyButton label={`Copy ${label}`} text={text} />
    </div>
  );
}
