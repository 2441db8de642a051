import { request } from '../declare.ts';

/** The Glue catalog, which tells Athena what objects hold. */
export const glueRequests = {
  glueListDatabases: request('glue:listDatabases', 'reads'),
  glueCreateDatabase: request('glue:createDatabase', 'changes'),
  glueGetDatabase: request('glue:getDatabase', 'reads'),
  glueListTables: request('glue:listTables', 'reads'),
  glueGetTable: request('glue:getTable', 'reads'),
  glueCreateTableFromS3Prefix: request('glue:createTableFromS3Prefix', 'changes'),
  glueDeleteTable: request('glue:deleteTable', 'changes'),
};
