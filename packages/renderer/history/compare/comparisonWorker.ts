import { compareTexts, type TextPair } from './compareTexts.ts';

self.onmessage = ({ data }: MessageEvent<TextPair>) => self.postMessage(compareTexts(data));
