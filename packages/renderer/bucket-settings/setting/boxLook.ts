/** The frame around a part of a setting. */
export const boxLook = 'rounded-md border border-line px-4 py-3';
