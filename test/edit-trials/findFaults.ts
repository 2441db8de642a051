import { existsSync } from 'node:fs';
import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import { idAt } from '../sync-trials/contents.ts';
import type { Entry } from './entry.ts';
import type { Version } from './history.ts';

export interface Outcome {
  /** Of the person who edits in place. */
  entries: readonly Entry[];
  /** What is open at the end, when all has settled. */
  sessions: readonly EditSession[];
  history: ReadonlyMap<string, readonly Version[]>;
}

/** Answers which texts are lost, and which versions of others were replaced unseen. */
export function findFaults({ entries, sessions, history }: Outcome): string[] {
  const paths = Map.groupBy(entries, ({ path }) => path);
  const texts = new Set(
    [...history.values()].flat().flatMap(({ text, isWhole }) => (isWhole && text ? text : [])),
  );
  for (const { localPath } of sessions) if (existsSync(localPath)) texts.add(idAt(localPath) ?? '');
  const lost = [...paths].flatMap(([path, own]) => {
    const needed = lastText(own);
    return needed && !texts.has(needed) ? `${needed} of ${path} is lost` : [];
  });
  const astray = sessions.flatMap(({ key, etag, localPath, status, pendingChange, lastError }) => {
    const text = existsSync(localPath) && idAt(localPath);
    // An editor was killed while it saved.
    if (!text) return [];
    const isThere = history.get(key)?.some((version) => version.eTag === etag && version.text === text);
    if (isThere && !pendingChange && ['watching', 'paused'].includes(status)) return [];
    const state = `${status}${pendingChange ? ', with a change' : ''} ${lastError ?? ''}`;
    return `${text} of ${localPath} is ${isThere ? '' : 'not '}at ${key}, but the session is ${state}`;
  });
  return [...lost, ...astray, ...[...paths.values()].flatMap((own) => findOverwritten(own, history))];
}

/** The text that somebody has saved last in a local file, and still needs. */
function lastText(entries: readonly Entry[]): string | undefined {
  const givenUp = new Set<string>();
  let text: string | undefined;
  const begun: string[] = [];
  for (const entry of entries) {
    if ('writes' in entry) {
      text = undefined;
      begun.push(entry.writes);
      givenUp.delete(entry.writes);
    } else if ('wrote' in entry) text = entry.wrote;
    // With the whole file, also what is still being written to it.
    else if ('gaveUp' in entry)
      for (const id of entry.gaveUp === true ? begun : [entry.gaveUp]) givenUp.add(id);
    else if ('keeps' in entry) givenUp.delete(entry.keeps);
  }
  return text && givenUp.has(text) ? undefined : text;
}

/** Versions that one of these texts has replaced, although its writer did not know them, or knew own newer ones. */
function findOverwritten(entries: readonly Entry[], history: Outcome['history']): string[] {
  const own = entries.flatMap((entry) => ('writes' in entry ? entry.writes : []));
  const isOf = (entry: Entry, { text, eTag }: Version) =>
    ('writes' in entry && entry.writes === text) ||
    ('sees' in entry && entry.sees === text) ||
    ('agrees' in entry && entry.agrees === eTag);
  return [...history].flatMap(([key, versions]) =>
    versions.flatMap((version, index) => {
      const replaced = versions[index - 1];
      if (!replaced || version.isRestored || !own.includes(version.text ?? '')) return [];
      const name = `${replaced.text ?? 'a deletion'} (${replaced.id}) at ${key}`;
      const known = entries.findLastIndex((entry) => isOf(entry, replaced));
      if (known < 0) return `${version.text} has replaced ${name} unseen`;
      const written = entries.findIndex((entry) => 'writes' in entry && entry.writes === version.text);
      const between = entries
        .slice(known + 1, written)
        .flatMap((entry) => ('writes' in entry ? entry.writes : []));
      const isOld =
        replaced.isRestored && versions.slice(0, index - 1).some(({ text }) => between.includes(text ?? ''));
      return isOld ? `${version.text} has replaced ${name}, which somebody had brought back` : [];
    }),
  );
}
