import type { RunCredentials } from '../../execution.ts';

/** What the process of a script reads before it runs it. */
export interface SandboxJob {
  /** JavaScript. */
  code: string;
  /** Whether the code writes into `exports`, as what was made from TypeScript does. */
  hasExports: boolean;
  credentials: RunCredentials;
  /** Its own folder. */
  scratchDir: string;
  /** In milliseconds: for the script itself, and again for what it has begun. */
  timeout: number;
  /** Variables that name proxies. */
  proxyEnv?: NodeJS.ProcessEnv | undefined;
  /** All that are trusted, as PEM, unless these are the usual ones. */
  certificates?: string | undefined;
}

/** How the process of a script ends when it does not run to its end. */
export const exitCodes = {
  /** It is no script: the error output says why. */
  invalid: 10,
  /** Its time ran out before it waited for anything. */
  busyTooLong: 11,
  waitedTooLong: 12,
};
