/*
 * Keeps the choices that make up a program and derives its text from them, together with what the
 * user has typed over it. The choices and the Region become parameters, `generateCode` turns these
 * into text, and an edit counts only for the very text that it was made on. The language lives in
 * a store outside the component and so outlasts the dialog.
 */
import { useMemo, useState } from 'react';
import { createStore, useStore } from 'zustand';
import { regionStore } from '../../connections/index.ts';
import { useBucketRegion } from '../../hooks/useBucketRegion.ts';
import type { SnippetLanguage } from '../../text/quoteLiteral.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { generateCode } from '../snippets/generateCode.ts';
import { snippetScopeOperations } from '../snippets/snippetOperations.ts';
import type { SnippetParams } from '../snippets/snippetParams.ts';
import { freshNames } from './freshNames.ts';

export type SnippetScope = keyof typeof snippetScopeOperations;

/** What a program can be about. */
export type SnippetSubject = Pick<ToolDialogProps, 'bucketName' | 'currentPath' | 'objectKey'>;

/** The language that was chosen last stays for the next program. */
const languageStore = createStore<{ language: SnippetLanguage }>()(() => ({ language: 'javascript' }));

/** The program that is chosen, and what the user has made of it. */
export function useSnippet({ bucketName, currentPath, objectKey }: SnippetSubject) {
  const { language } = useStore(languageStore);
  const [scope, setScope] = useState<SnippetScope>(objectKey ? 'object' : 'bucket');
  const [operation, setOperation] = useState(snippetScopeOperations[scope][0]!);
  const [targetKey, setTargetKey] = useState(objectKey);
  // Made once and then kept. A new mark on each render would change the generated text each time
  // and so drop the user's edits.
  const [names] = useState(() => freshNames(crypto.randomUUID().slice(0, 8)));
  const selectedRegion = useStore(regionStore, (store) => store.region);
  const reading = useBucketRegion(bucketName);
  const ofBucket = reading.isPending || reading.isLoadingError ? undefined : reading.data.region;
  // The bucket's own Region goes before the one chosen for the connection.
  const region = ofBucket || selectedRegion || 'us-east-1';

  const generated = useMemo(() => {
    const params: SnippetParams = { bucketName, region, prefix: currentPath };
    if (scope === 'object') params.objectKey = targetKey || 'example-object-key';
    if (operation === 'createBucket') params.bucketName = names.bucket(bucketName);
    // Replaces the key set above, so it has to come after it. For `docs/a.txt` the upload goes to
    // `docs/file-to-upload-` and the mark.
    if (operation === 'putObject') params.objectKey = names.upload(targetKey || currentPath);
    if (operation === 'copyObject') {
      const sourceKey = targetKey || 'source-object-key';
      const destKey = names.copy(sourceKey);
      Object.assign(params, { sourceBucket: bucketName, sourceKey, destBucket: bucketName, destKey });
    }
    return generateCode(operation, language, params);
  }, [bucketName, region, currentPath, scope, targetKey, operation, language, names]);
  // Another program takes the place of what was written.
  const [edited, setEdited] = useState({ of: '', code: '' });

  return {
    language,
    scope,
    operation,
    targetKey,
    region,
    /** The Region stands in it, which is still being looked for. */
    isGenerating: reading.isPending,
    code: (edited.of === generated && edited.code) || generated,
    // Remembers the generated text that the edit belongs to. Another language hides the edit, and
    // going back shows it again unless something else was edited meanwhile.
    edit: (code: string) => setEdited({ of: generated, code }),
    reset: () => setEdited({ of: '', code: '' }),
    chooseLanguage: (chosen: SnippetLanguage) => languageStore.setState({ language: chosen }),
    chooseScope(chosen: SnippetScope) {
      setScope(chosen);
      // The old operation may not exist in the new scope, so its first one is taken.
      setOperation(snippetScopeOperations[chosen][0]!);
    },
    chooseOperation: setOperation,
    chooseTarget: setTargetKey,
  };
}
