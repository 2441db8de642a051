import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import type { ObjectText } from '@corvane/bridge/objects/objectText.ts';
import { useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { RequestFailure } from '../../answerOf.ts';
import { useConnectionKey } from '../../connections/index.ts';
import { messageOf } from '../../messageOf.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';
import { editorText, writtenLike } from './lineEnds.ts';
import { confirmDiscardTexts, type OpenedText, type TextEdit, textEditsStore } from './textEdits.ts';
import { useSaveText } from './useSaveText.ts';

export type TextEditor = ReturnType<typeof useTextEditor>;

/** Edits an object as text. What is typed stays until it is saved, or the user lets it go. */
export function useTextEditor(object: ObjectAddress) {
  const { push } = useToast();
  const { connection } = useConnectionKey();
  const read = useChange({
    request: (address: ObjectAddress) => api.tier4GetObjectTextContent(address),
    reason: 'This object cannot be edited as text.',
  });
  const save = useSaveText();

  const isThis = (edit: TextEdit) =>
    edit.key === object.key && edit.bucketName === object.bucketName && edit.connection === connection;
  const edit = useStore(textEditsStore, ({ edits }) => edits.find(isThis));
  const [opened, setOpened] = useState(edit?.opened);
  const found = useMemo(() => opened && editorText(opened.text), [opened]);
  const [createBackup, setCreateBackup] = useState(true);
  const [fault, setFault] = useState<string>();
  /** Somebody else has changed the object since it was opened; `theirs` once that was read. */
  const [conflict, setConflict] = useState<{ theirs?: OpenedText }>();

  const keep = (next: Pick<TextEdit, 'opened' | 'text'> | undefined) =>
    textEditsStore.setState(({ edits }) => {
      const others = edits.filter((other) => !isThis(other));
      return { edits: next ? [...others, { ...object, connection, ...next }] : others };
    });
  const end = () => {
    keep(undefined);
    setOpened(undefined);
    setConflict(undefined);
    setFault(undefined);
  };
  /** Reads what the object has now. */
  const reading = useSingleFlight(async (show: (now: OpenedText) => void) => {
    setFault(undefined);
    try {
      const { text, contentType, eTag, notEditable } = await read(object);
      if (notEditable) setFault(notEditable);
      else show({ text: await exactText(text), contentType, eTag });
    } catch (error) {
      setFault(messageOf(error, 'This object cannot be edited as text.'));
    }
  });

  const saving = useSingleFlight(async () => {
    if (!opened || found === undefined) return;
    setFault(undefined);
    // Whoever has seen the other text may replace it.
    const { eTag, contentType } = conflict?.theirs ?? opened;
    try {
      const { backupKey, warning } = await save({
        ...object,
        content: writtenLike(opened.text, edit?.text ?? found),
        expectedETag: eTag,
        contentType,
        createBackup,
      });
      push({
        variant: warning ? 'warning' : 'success',
        title: 'Object saved',
        message: [backupKey ? `Backup: ${backupKey}` : 'Conflict-safe save completed.', warning]
          .filter(Boolean)
          .join('\n'),
        ...(warning && { duration: 600_000 }),
      });
      end();
    } catch (error) {
      if (error instanceof ReviewDeclined) return;
      if (error instanceof RequestFailure && error.code === 'EDIT_CONFLICT') setConflict({});
      else setFault(messageOf(error, 'Save failed'));
    }
  });

  return {
    isOpen: opened !== undefined,
    text: edit?.text ?? found ?? '',
    eTag: (conflict?.theirs ?? opened)?.eTag,
    isChanged: edit !== undefined,
    change: (text: string) => opened && keep(text === found ? undefined : { opened, text }),
    createBackup,
    setCreateBackup,
    fault,
    conflict,
    isReading: reading.isPending,
    isSaving: saving.isPending,
    open: () => reading.run(setOpened),
    save: saving.run,
    readTheirs: () => reading.run((theirs) => setConflict({ theirs })),
    /** Ends editing, after a question if something would be lost. Answers whether it has. */
    async leave(): Promise<boolean> {
      if (saving.isPending || !(await confirmDiscardTexts(isThis))) return false;
      end();
      return true;
    },
  };
}

/** `text()` would leave the byte-order mark out, which is part of the object. */
async function exactText(text: ObjectText['text']): Promise<string> {
  return new TextDecoder('utf-8', { ignoreBOM: true }).decode(await text.arrayBuffer());
}
