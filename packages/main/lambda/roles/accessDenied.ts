import { messageOf } from '../../errors/messageOf.ts';

/** Whether a service says that the user may not do something. Each has a name of its own for that. */
export function isAccessDenied(error: unknown): boolean {
  const { name, Code, code } = (error ?? {}) as Record<string, unknown>;
  return (
    /AccessDenied|UnauthorizedOperation|NotAuthorized/i.test([name, Code, code].join(' ')) ||
    /not authorized to perform/i.test(messageOf(error))
  );
}
