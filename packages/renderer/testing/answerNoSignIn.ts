import { signInCancelled } from '@corvane/bridge/connections/signIn.ts';
import { answerApi } from './api.ts';

/** Has the server of every AWS profile never answer, so that a sign-in ends only when it is cancelled. */
export function answerNoSignIn(): void {
  const cancelled = Promise.withResolvers<{ success: false; error: string }>();
  answerApi({
    loginWithAwsProfile: () => cancelled.promise,
    async cancelSignIn() {
      cancelled.resolve({ success: false, error: signInCancelled });
      return { success: true };
    },
  });
}
