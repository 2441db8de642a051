import { messageOf } from '../../errors/messageOf.ts';

/** The sign-in to a portal has ended, and only the user can begin another. */
export class PortalSessionEndedError extends Error {}

/** What a failure says, if anything. The sign-in service says it in a field of its own. */
export function reasonOf(error: unknown): string {
  const { error_description: description } = Object(error) as { error_description?: string | null };
  return description || messageOf(error);
}
