import type { PreviewMetadata } from '@corvane/bridge/objects/browsing.ts';

/** The types that the window can show, by the key's extension. */
const typesByExtension: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.bmp': 'image/bmp',
  '.webp': 'image/webp',
  '.avif': 'image/avif',
  '.svg': 'image/svg+xml',
  '.mp4': 'video/mp4',
  '.webm': 'video/webm',
  '.ogg': 'video/ogg',
  '.mov': 'video/quicktime',
  '.avi': 'video/x-msvideo',
  '.mkv': 'video/x-matroska',
  '.m4v': 'video/x-m4v',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.m4a': 'audio/mp4',
  '.aac': 'audio/aac',
  '.flac': 'audio/flac',
  '.weba': 'audio/webm',
};

interface ShownAs {
  kind: 'image' | 'video' | 'audio' | 'text' | 'other';
  /** The type that the content has for it. */
  type: string;
}

/** How an object is shown: by its stated type or its extension, an image before a film, that before a sound. */
export function howToShow(key: string, { mime = '' }: Pick<PreviewMetadata, 'mime'>): ShownAs {
  const extension = /\.[^./]*$/.exec(key.toLowerCase())?.[0] ?? '';
  const byExtension = typesByExtension[extension] ?? '';
  for (const kind of ['image', 'video', 'audio'] as const) {
    const type = [mime, byExtension].find((type) => type.startsWith(`${kind}/`));
    if (type) return { kind, type };
  }
  return { kind: mime.startsWith('text/') ? 'text' : 'other', type: mime };
}
