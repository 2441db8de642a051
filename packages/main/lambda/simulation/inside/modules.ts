import Module, { isBuiltin } from 'node:module';
import type { ObjectFixture } from '../journalRecord.ts';
import { type Command, type Journal, summarize, toText } from './journal.ts';
import { powertoolsModules } from './powertools.ts';
import { s3ClientClass, written } from './s3Client.ts';

type Load = (this: unknown, name: string, ...others: unknown[]) => unknown;

/** Gives the handler stand-ins for the packages that lead to AWS. */
export function replaceModules(journal: Journal, fixtures: readonly ObjectFixture[]): void {
  const modules = new Map<string, unknown>([['@aws-sdk/lib-storage', libStorage(journal)]]);
  for (const [name, module] of Object.entries(powertoolsModules))
    modules.set(`@aws-lambda-powertools/${name}`, module);
  const loader = Module as unknown as { _load: Load };
  const { _load: load } = loader;
  loader._load = function (name, ...others) {
    const [, service] = /^@aws-sdk\/client-(.+)$/.exec(name) ?? [];
    if (service && !modules.has(name)) {
      const Client = service === 's3' ? s3ClientClass(journal, fixtures) : clientClass(journal, service);
      modules.set(name, serviceModule(Client));
    }
    if (modules.has(name)) return modules.get(name);
    if (name.startsWith('.') || name.startsWith('/') || isBuiltin(name))
      return load.call(this, name, ...others);
    // Node uses the same code, so handlers that try an optional package and look at the code
    // behave as usual.
    throw Object.assign(
      new Error(
        `Package '${name}' is not available in local simulation. It will be bundled at deploy time if listed in Dependencies.`,
      ),
      { code: 'MODULE_NOT_FOUND' },
    );
  };
}

/** The package of a service, with all the clients and commands that somebody may want. */
function serviceModule(Client: unknown): object {
  // Keeps each command class, so that the same name gives the same class every time and instanceof
  // works.
  const commands = new Map<string, unknown>();
  return new Proxy(
    {},
    {
      get(_, name) {
        // Only so does `import * as` get at what is in it.
        if (name === '__esModule') return true;
        // The runtime also asks for symbols, which have no endsWith.
        if (typeof name !== 'string') return undefined;
        if (name.endsWith('Client')) return Client;
        if (name.endsWith('Command') && !commands.has(name)) commands.set(name, commandClass(name));
        return commands.get(name);
      },
    },
  );
}

/**
 * The computed key gives the class its name. The journal and the S3 client read the operation from
 * it: GetObjectCommand becomes GetObject.
 */
function commandClass(name: string): unknown {
  const named = {
    [name]: class implements Command {
      readonly input: Command['input'];

      constructor(input: Command['input'] = {}) {
        this.input = input;
      }
    },
  };
  return named[name];
}

/** A client class for a service that knows nothing, and in which nothing changes. */
function clientClass(journal: Journal, service: string) {
  return class {
    async send(command: Command): Promise<object> {
      // The answer is empty for reads as well, so handlers find no items or messages in it.
      journal.command(service, command);
      return {};
    }

    destroy(): void {}
  };
}

function libStorage(journal: Journal): object {
  return {
    Upload: class {
      readonly #params: Record<string, unknown>;

      constructor({ params }: { params: Record<string, unknown> }) {
        this.#params = params;
      }

      /**
       * Returns the upload for chaining; the listener is never called.
       */
      on(): this {
        return this;
      }

      async done(): Promise<object> {
        const params = summarize(this.#params);
        journal.log(`[mock:s3] Upload ${toText(params)}`);
        journal.write({ service: 's3', operation: 'Upload', params });
        // Key and Bucket come from the full parameters, as the summary is only for the journal.
        return { ETag: written.ETag, Key: this.#params.Key, Bucket: this.#params.Bucket };
      }
    },
  };
}
