/** What a notification of the operating system shows, and where a click on it leads. */
export interface SystemNotification {
  title: string
  body: string
  /** A page of the dashboard. */
  route?: string
}
