import { visibleName } from '@corvane/bridge/visibleText.ts';
import { ItemName } from './ItemName.tsx';

/** A key on one line of a `flex` element. Its folder gives way before its end, which tells it from the others. */
export function KeyName({ name }: { name: string }) {
  const folder = name.slice(0, name.lastIndexOf('/') + 1);
  return (
    <>
      {folder && (
        <span className="shrink-9999 truncate whitespace-pre text-muted">{visibleName(folder)}</span>
      )}
      <span className="min-w-0">
        <ItemName name={name.slice(folder.length)} />
      </span>
    </>
  );
}
