/**
 * For threads whose data lies outside of their heap, or is kept: more room for their youngest objects would be of no use, and they
 * would take far more than they need.
 */
export const smallHeap = { maxYoungGenerationSizeMb: 4 };
