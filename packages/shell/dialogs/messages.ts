/** What a dialog's page asks of the main process, each with its input and reply. */
export interface MessageBoxRequests {
  /** Presses a button, by its index, and closes the box. */
  answer(button: number): void;
}

export interface ChooserRequests {
  places(): Promise<Place[]>;
  list(folder: string): Promise<Listing>;
  /** Sizes and dates of a folder's entries, in the order of the names. */
  details(of: { folder: string; names: string[] }): Promise<(Details | null)[]>;
  /** What a typed path means, if there is such a thing: a folder, or a name in a folder. */
  find(typed: TypedPath): Promise<Found | null>;
  /** The typed path with its last part completed, if something there begins like it. */
  complete(typed: TypedPath): Promise<string | null>;
  /** Makes a folder and answers its path, or why it cannot be made. */
  makeFolder(at: { folder: string; name: string }): Promise<{ folder: string } | Refusal>;
  /** Answers the chooser with entries of a folder, or with the folder itself when none are named. */
  choose(chosen: { folder: string; names: string[] }): void;
  /** Answers the chooser with the file to write, unless something speaks against it. */
  save(file: FileToSave): Promise<'saved' | { exists: string } | Refusal>;
  cancel(): void;
}

export type Platform = 'mac' | 'windows' | 'linux';

export type MessageType = 'none' | 'info' | 'question' | 'warning' | 'error';

export interface MessageBoxContent {
  kind: 'message';
  platform: Platform;
  type: MessageType;
  title: string;
  /** How wide the box is going to be. */
  width: number;
  message: string;
  detail: string;
  buttons: string[];
  defaultId: number;
  cancelId: number;
}

export type Selectable = 'file' | 'files' | 'folder' | 'folders';

export interface FileFilter {
  name: string;
  /** Without the dot; `*` stands for every file. */
  extensions: string[];
}

export interface ChooserContent {
  kind: 'chooser';
  platform: Platform;
  /** What can be chosen; `save` asks for the name of a file to write. */
  select: Selectable | 'save';
  title: string;
  message: string;
  buttonLabel: string;
  filters: FileFilter[];
  showHidden: boolean;
  start: Found;
  /** What the folder to start in holds, and the places, unless that takes long: then the page asks for them. */
  listing?: Listing | undefined;
  places?: Place[] | undefined;
}

/** A folder, or what has that name in it. */
export interface Found {
  folder: string;
  name?: string;
}

export interface TypedPath {
  /** Where the path starts unless it says otherwise. */
  folder: string;
  typed: string;
}

export interface FileToSave {
  folder: string;
  name: string;
  /** The chosen filter's extensions: the first is added to a name that has none. */
  extensions: string[];
  /** The user agreed to replace the file that is there. */
  replace: boolean;
}

/** Why something cannot be done, as a sentence. */
export interface Refusal {
  refused: string;
}

export interface Place {
  kind: 'recent' | 'home' | 'desktop' | 'documents' | 'downloads' | 'pictures' | 'computer' | 'volume';
  name: string;
  folder: string;
}

export type Listing =
  | {
      state: 'listed';
      folders: string[];
      files: string[];
      /** The names among these that the system does not show by itself. */
      hidden: string[];
    }
  | { state: 'gone' | 'forbidden' }
  | { state: 'failed'; reason: string };

export interface Details {
  size: number;
  /** Milliseconds since 1970. */
  modified: number;
}
