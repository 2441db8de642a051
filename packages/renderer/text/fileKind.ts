/*
 * Tells an object's kind from its key alone, without its content, and holds the icon for each
 * kind. The lists of extensions are turned once into a map, in which `fileKindForKey` looks up
 * what follows the last dot of the name. Folders are settled before that, and what the map does
 * not know is a "file".
 */
import {
  File,
  FileArchive,
  FileBraces,
  FileCode,
  FileHeadphone,
  FileImage,
  FilePlay,
  FileSpreadsheet,
  FileText,
  Folder,
  type LucideIcon,
} from 'lucide-react';

type FileKind =
  | 'folder'
  | 'image'
  | 'video'
  | 'pdf'
  | 'audio'
  | 'archive'
  | 'code'
  | 'data'
  | 'document'
  | 'spreadsheet'
  | 'file';

const extensions: Partial<Record<FileKind, string>> = {
  image: 'png jpg jpeg gif webp svg avif bmp',
  video: 'mp4 webm mov avi mkv flv wmv m4v',
  pdf: 'pdf',
  audio: 'mp3 wav ogg m4a aac flac weba wma',
  archive: 'zip gz tgz tar bz2 xz 7z rar zst',
  code: 'js ts jsx tsx py rb go rs java kt c h cpp cs sh sql html htm css scss php swift',
  data: 'json jsonl ndjson xml yaml yml toml parquet avro orc ini cfg conf env log',
  document: 'txt md doc docx rtf odt pages',
  spreadsheet: 'csv tsv xls xlsx ods numbers',
};
/**
 * In a Map nothing is inherited, so "a.constructor" finds no kind. An extension in two lists would
 * get the later one.
 */
const kinds = new Map(
  Object.entries(extensions).flatMap(([kind, list]) =>
    list.split(' ').map((extension) => [extension, kind as FileKind] as const),
  ),
);

/** What an object probably holds, told by its key's extension. */
export function fileKindForKey(key: string, isFolder = key.endsWith('/')): FileKind {
  if (isFolder) return 'folder';
  // Dots in folders must not count: "a.b/README" has no extension.
  const name = key.slice(key.lastIndexOf('/') + 1);
  const dot = name.lastIndexOf('.');
  // A dot in front counts as well, so ".env" has the extension "env" and is "data"; of
  // "backup.tar.gz" only "gz" is looked up.
  return (dot < 0 ? undefined : kinds.get(name.slice(dot + 1).toLowerCase())) ?? 'file';
}

export const fileKindIcons: Record<FileKind, LucideIcon> = {
  folder: Folder,
  image: FileImage,
  video: FilePlay,
  pdf: FileText,
  audio: FileHeadphone,
  archive: FileArchive,
  code: FileCode,
  data: FileBraces,
  document: FileText,
  spreadsheet: FileSpreadsheet,
  file: File,
};
