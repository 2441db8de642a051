import { subscribe } from 'node:diagnostics_channel';
import type { IncomingMessage } from 'node:http';

/**
 * The answers to this process's requests. An answer that nobody reads would keep the process running, also once it is all
 * there: the function that is returned puts an end to that.
 */
export function watchAnswers(): () => void {
  const answers = new Set<IncomingMessage>();
  subscribe('http.client.response.finish', (message) => {
    const { response } = message as { response: IncomingMessage };
    answers.add(response);
    response.once('close', () => answers.delete(response));
  });
  return () => {
    setInterval(() => {
      for (const answer of answers) if (answer.complete) answer.socket?.unref();
    }, 20).unref();
  };
}
