/*
 * Buckets and file servers as folders of this computer, through the outside program rclone. `setup` says what this computer lacks
 * for that; `rclone` makes its orders and environments, and `keys` lends it the user's keys. `drives` mounts, watches and ends it,
 * also what a killed run has left. `cache` keeps the files that were saved to a drive and have not arrived: rclone itself would send
 * them over newer ones. `servers` has what is special to SFTP, WebDAV and FTPS, and `pins` keeps whole folders on this computer.
 */
export { registerMountedDrive } from './registerMountedDrive.ts';
