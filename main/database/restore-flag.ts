let restoring = false

/** True from the moment a restore of the database starts until it has ended. */
export const isRestoreInProgress = (): boolean => restoring
export const setRestoreInProgress = (running: boolean): void => {
  restoring = running
}
