import { parseWholeJson } from '@corvane/bridge/wholeJson.ts';
import { messageOf } from '../answers/messageOf.ts';

/** Why a text cannot be sent as JSON; `undefined` when it can, with nothing of it lost. */
export function jsonFault(text: string): string | undefined {
  try {
    parseWholeJson(text);
    return undefined;
  } catch (error) {
    return `Invalid JSON: ${messageOf(error, 'Unknown parsing error')}`;
  }
}
