import { useEffect, useEffectEvent } from 'react';

/** The Inspector's editors, in the order in which the user is told of them. */
export const editorLabels = { acl: 'ACL', pab: 'Public Access Block', cors: 'CORS' } as const;
export type EditorKind = keyof typeof editorLabels;

interface DirtyEditor {
  bucket: string;
  discard(): void;
}

/** Each editor that has unsaved changes now. */
export const dirtyEditorRegistry = new Map<EditorKind, DirtyEditor>();

/** While the editor is dirty, the user is asked before a step that would lose its changes. */
export function useRegisterDirtyEditor(
  kind: EditorKind,
  bucket: string,
  isDirty: boolean,
  discard: () => void,
): void {
  const discardNow = useEffectEvent(discard);
  useEffect(() => {
    if (!isDirty) return;
    const editor = { bucket, discard: () => discardNow() };
    dirtyEditorRegistry.set(kind, editor);
    return () => {
      // Another bucket's editor of this kind may have come in its place.
      if (dirtyEditorRegistry.get(kind) === editor) dirtyEditorRegistry.delete(kind);
    };
  }, [kind, bucket, isDirty]);
}
