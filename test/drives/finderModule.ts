import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, existsSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { FileProviderModule } from '../../packages/main/native-drive/bridges/fileProviderModule.ts';
import { UnsentFiles } from './unsentFiles.ts';

/** Stands in for what macOS lets a signed program do with its drives: each is a folder that another process shows. */
export function finderModule(home: string): FileProviderModule {
  const container = join(home, 'container');
  const domains = new Map<string, { folder: string; extension: ChildProcess }>();
  return {
    appGroup: () => 'group',
    groupContainerPath: () => container,
    async addDomain(id, displayName) {
      const folder = join(home, displayName);
      mkdirSync(folder, { recursive: true });
      const script = join(import.meta.dirname, 'finderExtension.ts');
      const extension = spawn(process.execPath, [script, container, id, folder], {
        stdio: ['pipe', 'inherit', 'inherit'],
      });
      domains.set(id, { folder, extension });
    },
    listDomains: async () => Array.from(domains.keys(), (id) => ({ id, userEnabled: true })),
    userVisibleURL: async (id) => domains.get(id)?.folder ?? '',
    // The extension hears of changes itself.
    signal: async () => {},
    reimport: async () => {},
    async removeDomain(id, preserve) {
      const { extension } = domains.get(id)!;
      domains.delete(id);
      const ended = once(extension, 'exit');
      extension.stdin!.end();
      await ended;
      const unsent = new UnsentFiles(join(container, 'Staging', id)).list();
      if (!preserve || unsent.length === 0) return undefined;
      const kept = join(home, 'kept');
      for (const { path, file } of unsent) if (existsSync(file)) cpSync(file, join(kept, path));
      return kept;
    },
  };
}
