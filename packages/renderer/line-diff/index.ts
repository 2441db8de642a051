export { compareForWindow, compareInWorker, type ReadTexts, type TextPair } from './compareInWorker.ts';
export { commonEnds, diffLines, type LineDiffOp, type LineDiffStats } from './diffLines.ts';
export { LineText, numberLook, textLook, wrappedTextLook } from './diffLook.tsx';
export { type DrawnLine, drawLine } from './drawLine.ts';
export { formatUnifiedDiff, hunksOf } from './formatUnifiedDiff.ts';
export { myersDiff, numberLines } from './myersDiff.ts';
export { pairSideBySide, type SideBySideRow } from './pairSideBySide.ts';
