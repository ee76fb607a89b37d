export interface CloudMigrationInput {
  name: string
  lastname: string
  email: string
  password: string
  company_name: string
}

export type CloudMigrationResult =
  | {
      success: true
      /** This attempt registered the account. */
      created: boolean
      /** This machine's data are in the cloud, by this attempt or an earlier one. */
      migrated: boolean
    }
  | {
      success: false
      message: string
      /** The account stands and only the upload failed: the same request again uploads. */
      retryable?: true
    }

/** Whether this machine has uploaded its data, and when. */
export interface CloudMigrationState {
  done: boolean
  at: string | null
}
