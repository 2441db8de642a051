/*
 * Edits the package list that belongs to the chosen runtime and compares it with what the
 * handler's code imports. The runtime picks an entry of `texts`, which names the form field to
 * read and write as well as the wording. Imports that are not in that list appear in a warning,
 * whose button writes them into the same field.
 */
import { isPythonRuntime } from '@corvane/bridge/lambda/runtimes.ts';
import { useDeferredValue, useMemo } from 'react';
import { Field, FieldHint, InlineNotice, NoticeButton, Textarea } from '../../ui/index.ts';
import { declarePackages, findUndeclaredPackages } from '../dependencies/importedPackages.ts';
import type { FormProps } from '../form/formProps.ts';

/**
 * `field` must be the name of a form property. With `as const` it keeps its literal type, which
 * lets `form[field]` be typed as that property and not looked up by an arbitrary string.
 */
const texts = {
  python: {
    field: 'pythonRequirements',
    label: 'requirements.txt',
    help: 'One requirement per line. Packages are installed as Linux wheels for the selected architecture with pip. boto3 is provided by the runtime.',
    placeholder: 'pillow==11.0.0\npandas',
    needs: 'Python 3 with pip',
  },
  node: {
    field: 'nodeDependencies',
    label: 'npm dependencies',
    help: 'One package per line (sharp, sharp@^0.33) or paste a package.json. Packages are installed for Linux on the selected architecture with npm. The AWS SDK v3 is provided by the runtime.',
    placeholder: 'sharp@^0.33.5\nfile-type',
    needs: 'npm (installed with Node.js)',
  },
} as const;

interface Props extends FormProps {
  /** The handler that is going to be deployed. */
  code: string;
}

/** The packages that go with the handler. It says which the handler imports and nobody has declared. */
export function DependenciesPanel({ form, change, code }: Props) {
  const { runtime } = form;
  const { field, label, help, placeholder, needs } = texts[isPythonRuntime(runtime) ? 'python' : 'node'];
  const declared = form[field];
  // The scan may lag behind the typing, so that editing a long handler stays responsive.
  // `declared` is not deferred: adding the packages is taken into account at once.
  const seen = useDeferredValue(code);
  // Renders caused by other form fields reuse the last result, as only these three inputs matter
  // to it.
  const missing = useMemo(() => findUndeclaredPackages(seen, runtime, declared), [seen, runtime, declared]);
  return (
    <div className="grid gap-3">
      <Field label={label} hint={`${help} Powertools comes from the managed layer when enabled.`}>
        {(attributes) => (
          <Textarea
            {...attributes}
            className="min-h-40 font-mono text-code"
            placeholder={placeholder}
            value={declared}
            onChange={({ target }) => change({ [field]: target.value })}
          />
        )}
      </Field>
      {missing.length > 0 && (
        <InlineNotice variant="warning">
          Imported but not declared: {missing.join(', ')}. Deploys will fail with "module not found" unless
          they're bundled.
          <NoticeButton onClick={() => change({ [field]: declarePackages(declared, missing) })}>
            Add
          </NoticeButton>
        </InlineNotice>
      )}
      <FieldHint>
        Bundling needs {needs} on this computer. The package must be under 50 MB zipped; move bigger
        dependencies into a layer.
      </FieldHint>
    </div>
  );
}
