import { messageOf } from '../../../errors/messageOf.ts';

/** What a lookup failed with, in a word where the service has one: "AccessDeniedException". */
export function errorText(error: unknown): string {
  const name = (error as Error | undefined)?.name;
  return name && name !== 'Error' ? name : messageOf(error) || String(error);
}
