import type { Answer } from '@corvane/bridge/failure.ts';
import type { AskService } from '../connections/index.ts';
import { answerCoded, refuse } from '../requests/answer.ts';

/**
 * Answers what a service is asked in the Region that the user has chosen. One that the Region lacks has no address there, which
 * would read like a network that is down.
 */
export function answerInRegion<Client>(service: string, ask: AskService<Client>) {
  return async <Reply extends object>(
    region: string,
    work: (client: Client) => Promise<Reply>,
  ): Promise<Answer<Reply>> => {
    const reply = await answerCoded(`${service} has failed`, () => ask(region, work));
    if (reply.success || !['ENOTFOUND', 'EAI_AGAIN'].includes(reply.code ?? '')) return reply;
    return refuse(
      `${service} has no address in ${region}. This Region may not have it, or this computer is offline.`,
      'UnknownEndpoint',
    );
  };
}
