import { codedError } from '../../errors/codedError.ts';

/** In bytes, of a text that is read or saved. */
export const largestText = 5 * 1024 ** 2;

export const tooLarge = () => codedError('NotText', 'File too large for text diff (>5MB)');
