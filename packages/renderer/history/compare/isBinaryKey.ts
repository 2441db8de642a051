/**
 * Tells by a key's extension whether an object is binary; the entries are in lower case, as the
 * lookup lowers the name.
 */
const binary = new Set(
  [
    'png jpg jpeg gif webp avif bmp ico tif tiff heic psd',
    'mp4 webm mov avi mkv m4v mp3 wav ogg m4a aac flac',
    'zip gz tgz tar bz2 xz 7z rar zst',
    'pdf doc docx xls xlsx ppt pptx',
    'parquet avro orc bin exe dll so dylib class jar wasm',
    'woff woff2 ttf otf sqlite db pkl npy npz h5',
  ]
    .join(' ')
    .split(' '),
);

/** Whether a key's extension tells that the object is no text. */
export function isBinaryKey(key: string): boolean {
  const name = key.slice(key.lastIndexOf('/') + 1).toLowerCase();
  // The last dot counts: `a.tar.gz` is looked up as `gz`.
  const dot = name.lastIndexOf('.');
  return dot >= 0 && binary.has(name.slice(dot + 1));
}
