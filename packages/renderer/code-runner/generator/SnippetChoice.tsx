/*
 * Offers the language, scope and operation of a program, and for the object scope also the object
 * that it works with. It keeps no state of its own: the values come from `snippet`, and each
 * choice goes back through its functions, which makes the program anew. The objects come from a
 * listing of one folder, read through `useTargets`.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useRead } from '../../requests/index.ts';
import type { SnippetLanguage } from '../../text/quoteLiteral.ts';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
  ToolDialogToolbar,
} from '../../ui/index.ts';
import { folderOf } from '../../window/index.ts';
import { snippetOperations, snippetScopeOperations } from '../snippets/snippetOperations.ts';
import { snippetLanguageLabels } from './snippetLanguages.ts';
import type { SnippetScope, SnippetSubject, useSnippet } from './useSnippet.ts';

/** How many objects are offered. */
const MAX_TARGETS = 100;

/**
 * Typed by scope, so a new scope does not compile until it has a label here. The order is also the
 * one in which the scopes are offered.
 */
const scopeLabels: Record<SnippetScope, string> = {
  bucket: 'Bucket Operations',
  object: 'Object Operations',
};

type Props = { subject: SnippetSubject; snippet: ReturnType<typeof useSnippet> };

/** Chooses a program: its language, what it does, and with which object. */
export function SnippetChoice({ subject, snippet }: Props) {
  const { language, scope, operation, targetKey } = snippet;
  // Read in the bucket scope too, since a hook cannot be called conditionally; the list is then
  // just not shown.
  const targets = useTargets(subject, targetKey);
  // The order offered is that of `snippetOperations()`, not that of the scope's own list.
  const operations = snippetOperations().filter(({ value }) => snippetScopeOperations[scope].includes(value));
  return (
    <ToolDialogToolbar>
      <div className="grid grid-cols-[1fr_1fr_2fr] gap-3">
        <Choice
          label="Language"
          value={language}
          options={Object.entries(snippetLanguageLabels)}
          onChange={(chosen) => snippet.chooseLanguage(chosen as SnippetLanguage)}
        />
        <Choice
          label="Scope"
          value={scope}
          options={Object.entries(scopeLabels)}
          onChange={(chosen) => snippet.chooseScope(chosen as SnippetScope)}
        />
        <Choice
          label="Operation"
          value={operation}
          options={operations.map(({ value, label }) => [value, label])}
          onChange={snippet.chooseOperation}
        />
      </div>
      {scope === 'object' && targets.length > 0 && (
        <div className="flex items-center gap-2">
          <span className="shrink-0 text-muted text-xs">Target Object:</span>
          <Choice
            label="Target Object"
            placeholder="Select object to fill details..."
            value={targetKey}
            options={targets.map((key) => [key, visibleName(key)])}
            onChange={snippet.chooseTarget}
          />
        </div>
      )}
    </ToolDialogToolbar>
  );
}

interface ChoiceProps {
  label: string;
  placeholder?: string;
  value: string;
  options: readonly (readonly [value: string, label: string])[];
  /**
   * Gives back a plain string. The casts to a language or a scope hold because those options are
   * the keys of the label records.
   */
  onChange: (value: string) => void;
}

function Choice({ label, placeholder, value, options, onChange }: ChoiceProps) {
  return (
    <Select value={value} onValueChange={onChange}>
      <SelectTrigger aria-label={label} className="min-w-0">
        <SelectValue placeholder={placeholder} />
      </SelectTrigger>
      <SelectContent>
        {options.map(([option, text]) => (
          <SelectItem key={option} value={option}>
            {text}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}

/** The first objects of the folder that the user looks at, and the chosen one in any case. */
function useTargets({ bucketName, currentPath, objectKey }: SnippetSubject, targetKey: string): string[] {
  // Follows the object that the dialog was opened for, not the chosen target, so choosing another
  // one does not read another folder.
  const prefix = objectKey ? folderOf(objectKey) : currentPath;
  const reading = useRead({
    key: ['snippetTargets', bucketName, prefix],
    // The limit counts folders as well, which are dropped below: if 30 of 100 entries are folders,
    // 70 keys are left.
    request: () => api.listObjectsForBucket({ bucketName, prefix, maxKeys: MAX_TARGETS }),
    staleTime: 0,
  });
  // While the listing is awaited, or if it could not be loaded, only the chosen key is offered, or
  // no field at all when there is none.
  const objects = reading.isPending || reading.isLoadingError ? [] : reading.data.objects;
  const keys = objects.filter(({ isFolder }) => !isFolder).map(({ key }) => key);
  // A set keeps the place where a value came first, so the chosen key leads and is not repeated:
  // `b` with `a, b, c` gives `b, a, c`. Duplicates would also clash as React keys in `Choice`.
  return [...new Set([...(targetKey ? [targetKey] : []), ...keys])];
}
