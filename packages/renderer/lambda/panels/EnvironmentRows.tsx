/*
 * Edits a list of name and value pairs that the caller owns. Each action builds a new array and
 * hands it to `change`; no row is altered in place and no state is kept here. Rows are told apart
 * by their index alone, so blank and repeated names can stand in the list while the user is
 * typing.
 */
import { Plus, X } from 'lucide-react';
import { Button, FieldHint, IconButton, Input } from '../../ui/index.ts';
import type { EnvironmentRow } from '../form/lambdaBuilderForm.ts';

/**
 * Narrower than the props of the other panels: whatever has an `environment` list can use these
 * rows, without being the whole Lambda form.
 */
interface Props {
  form: { environment: readonly EnvironmentRow[] };
  change: (changes: { environment: EnvironmentRow[] }) => void;
  /** What it says without any. */
  hint?: string;
}

/** The variables that the function gets from the user. */
export function EnvironmentRows({
  form: { environment },
  change,
  hint = "BUCKET_NAME and REGION are always set. Don't store secrets here; use Secrets Manager or SSM.",
}: Props) {
  // Replaces one row and keeps the others as the same objects. With index 1 and { value: '2' },
  // the second row gets a new value and keeps its key.
  const changeRow = (index: number, changes: Partial<EnvironmentRow>) =>
    change({ environment: environment.map((row, at) => (at === index ? { ...row, ...changes } : row)) });
  return (
    <section aria-label="Environment variables" className="grid gap-2">
      <div className="flex items-center justify-between gap-2">
        <h4 className="font-medium text-sm">Environment variables</h4>
        <Button
          variant="outline"
          size="sm"
          onClick={() => change({ environment: [...environment, { key: '', value: '' }] })}
        >
          <Plus aria-hidden />
          Add variable
        </Button>
      </div>
      {environment.length === 0 && <FieldHint>{hint}</FieldHint>}
      {environment.map(({ key, value }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a row is known by its place alone
        <div key={index} className="grid grid-cols-[1fr_1fr_auto] items-center gap-2">
          <Input
            aria-label={`Variable ${index + 1} name`}
            placeholder="NAME"
            className="font-mono"
            value={key}
            onChange={({ target }) => changeRow(index, { key: target.value })}
          />
          <Input
            aria-label={`Variable ${index + 1} value`}
            placeholder="value"
            className="font-mono"
            value={value}
            onChange={({ target }) => changeRow(index, { value: target.value })}
          />
          <IconButton
            label="Remove variable"
            onClick={() => change({ environment: environment.filter((_, at) => at !== index) })}
          >
            <X />
          </IconButton>
        </div>
      ))}
    </section>
  );
}
