import { pause } from '../browser-sign-in/useAttempts.ts';

/** A little longer than the main process lets a login run. */
const timeLimit = 310_000;

/** Failures after which the keys may still come: none are there yet, or AWS does not know them yet. */
const passing = /Unable to locate|No credentials|InvalidClientTokenId|security token/;

/** How a login in the browser went. */
type BrowserLoginOutcome = { signedIn: true } | { signedIn: false; title: string; error: string };

/** Asks every three seconds whether the user has signed in in the browser. Answers nothing once the signal is aborted. */
export async function awaitBrowserLogin(
  profileName: string,
  signal: AbortSignal,
): Promise<BrowserLoginOutcome | undefined> {
  const deadline = Date.now() + timeLimit;
  console.info('[CLILoginModal] Starting polling for CLI login status...');
  while (Date.now() < deadline) {
    await pause(3000, signal);
    if (signal.aborted) return undefined;
    try {
      const reply = await api.checkCLILoginStatus({ profileName });
      if (signal.aborted) return undefined;
      if (reply.authenticated) return { signedIn: true };
      if (!reply.success && !passing.test(reply.error))
        return { signedIn: false, title: 'Login Failed', error: reply.error };
    } catch (error) {
      console.error('[CLILoginModal] Polling error:', error);
    }
  }
  console.info('[CLILoginModal] Polling timeout reached');
  return { signedIn: false, title: 'Login Timeout', error: 'Login process timed out. Please try again.' };
}
