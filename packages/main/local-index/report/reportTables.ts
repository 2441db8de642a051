/** Times are in milliseconds. The columns are in the order in which rows are written. */
export const objectTable = `
  CREATE TABLE objects (
    key TEXT NOT NULL,
    version_id TEXT NOT NULL,
    size INTEGER,
    last_modified INTEGER,
    storage_class TEXT,
    etag TEXT,
    is_latest INTEGER NOT NULL,
    is_delete_marker INTEGER NOT NULL,
    encryption_status TEXT
  )`;

/** What a folder shows: neither old versions nor what was deleted. */
export const isCurrent = 'is_latest = 1 AND is_delete_marker = 0';

/** Made once all rows are written, which takes less than half the time. */
export const indexes = [
  `CREATE INDEX current_keys ON objects (key) WHERE ${isCurrent}`,
  'CREATE INDEX sizes ON objects (size)',
  'CREATE INDEX times ON objects (last_modified)',
  'CREATE INDEX classes ON objects (storage_class)',
];

/** Finds rare words by their runs of three letters, without a copy of the keys. */
export const trigramTable = `
  CREATE VIRTUAL TABLE trigrams USING
    fts5(key, content = 'objects', content_rowid = 'rowid', tokenize = 'trigram', detail = none, columnsize = 0)`;

/** What the whole report sums up to, and where folders with many children go on. */
export const summaryTables = `
  CREATE TABLE storage_classes (storage_class TEXT, count INTEGER NOT NULL, bytes REAL NOT NULL);
  CREATE TABLE signposts (folder TEXT, position INTEGER, key TEXT NOT NULL, PRIMARY KEY (folder, position)) WITHOUT ROWID;`;
