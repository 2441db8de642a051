import { visibleName } from '@corvane/bridge/visibleText.ts';
import { ItemName } from '../ui/index.ts';
import { folderOf } from '../window/index.ts';

/** A key on one line of a `flex` element. Its folder gives way before its end, which tells it from the others. */
export function KeyName({ name }: { name: string }) {
  const folder = folderOf(name);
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
