/*
 * Lists what a window can ask or hear before and around sign-in: the session token, the mode and
 * server of the machine, calls to the cloud, and the start of the back end. Most lines are
 * requests with one reply. Where the outcome comes later or in parts, an event on a channel of its
 * own brings it, as with `boot:event` and `cloud:piece`, so a window should be listening before it
 * sends the request. The two entries without a method name stand in a list at the end.
 */
import type {
  AuthInitResult,
  FirstOwner,
  LocalProfileReply,
  LocalSignInReply,
} from "../../common/access/entry.ts"
import type {
  CloudMigrationInput,
  CloudMigrationResult,
  CloudMigrationState,
} from "../../common/integrations/cloud-move.ts"
import type { AppMode } from "../../common/machine/app-mode.ts"
import type { BootEvent, CredentialsPayload } from "../../common/machine/boot.ts"
import type { CloudChange } from "../../common/machine/cloud-change.ts"
import type { ConnectionTestResult, DiscoveredServer, LanIpInfo } from "../../common/machine/connection.ts"
import { type ActionReply, event, message, request, takes } from "../lines.ts"

/**
 * The channel, not the place in this object, is what the back end sees: `auth.createOwner` goes
 * out on `offline:create-owner`. The session end uses one channel in both directions, a message
 * from the window that ends it and an event to those that listen, so renaming one side alone cuts
 * the link. `renewToken` takes the old token first and the new one second; both are strings, so
 * the compiler does not notice a swap. The id in `cloud:piece` and `cloud:stop` tells which change
 * is meant when several run at once.
 */
export const entryMethods = {
  goSignUp: request("go:sign-up", takes<() => void>),

  auth: {
    initApp: request("auth:init-app", takes<() => AuthInitResult>),
    setToken: request("auth:set-token", takes<(token: string) => ActionReply>),
    getToken: request("auth:get-token", takes<() => string | null>),
    renewToken: request("auth:renew-token", takes<(token: string, renewed: string) => void>),
    removeToken: request("auth:remove-token", takes<() => ActionReply>),
    openDashboard: request("auth:open-dashboard", takes<() => ActionReply>),
    /** To the other windows, which hear it before they close. */
    tellSessionEnded: message("auth:session-ended", takes<() => void>),
    onSessionEnded: event("auth:session-ended", takes<() => void>),
    logout: request("auth:logout", takes<() => ActionReply>),
    getRememberedAccounts: request("auth:get-remembered-accounts", takes<() => string[]>),
    rememberAccount: request("auth:remember-account", takes<(account: string) => ActionReply>),
    forgetAccount: request("auth:forget-account", takes<(account: string) => ActionReply>),
    createOwner: request("offline:create-owner", takes<(owner: FirstOwner) => LocalSignInReply>),
  },

  config: {
    getMode: request("config:get-mode", takes<() => AppMode | null>),
    setMode: request("config:set-mode", takes<(mode: AppMode) => ActionReply>),
    getServerUrl: request("config:get-server-url", takes<() => string | null>),
    setServerUrl: request("config:set-server-url", takes<(url: string) => ActionReply>),
    getEffectiveUrl: request("config:get-effective-url", takes<() => string | null>),
    getCloudApiUrl: request("config:get-cloud-api-url", takes<() => string>),
    /** Whether the server that this machine works with answers at all. */
    isServerThere: request("config:is-server-there", takes<() => boolean>),
    testConnection: request("config:test-connection", takes<(url: string) => ConnectionTestResult>),
    getLanIp: request("config:get-lan-ip", takes<() => LanIpInfo>),
    discoverServers: request("config:discover-servers", takes<() => DiscoveredServer[]>),
    relaunch: request("config:relaunch", takes<() => ActionReply>),
    applyClientMode: request("config:apply-client-mode", takes<(url: string) => ActionReply>),
    applyServerMode: request("config:apply-server-mode", takes<() => ActionReply>),
    applyCloudMode: request("config:apply-cloud-mode", takes<() => ActionReply>),
    /** The machine leaves its server, or its business there, and the tills close. */
    onServerLeft: event("config:server-left", takes<() => void>),
    /** Whether this machine may leave its mode before anybody has signed in. */
    mayChangeMode: request("config:may-change-mode", takes<() => boolean>),
    backToModeSelect: request("config:back-to-mode-select", takes<() => ActionReply>),
    migrateToCloud: request(
      "config:migrate-to-cloud",
      takes<(data: CloudMigrationInput) => CloudMigrationResult>,
    ),
    getCloudMigrationState: request("config:get-cloud-migration-state", takes<() => CloudMigrationState>),
  },

  cloud: {
    /** Null when no answer came, or only a part of it. */
    change: request("cloud:change", takes<(change: CloudChange) => { status: number; body: string } | null>),
    /** A piece of the answer to a change with `inPieces`, whose reply then has no body. */
    onPiece: event("cloud:piece", takes<(id: string, piece: string) => void>),
    /** The window no longer waits for the answer. */
    stop: message("cloud:stop", takes<(id: string) => void>),
  },

  boot: {
    start: request("boot:start", takes<() => ActionReply>),
    retry: request("boot:retry", takes<() => ActionReply>),
    submitCredentials: request(
      "boot:submit-credentials",
      takes<(payload: CredentialsPayload) => ActionReply>,
    ),
    useBundled: request("boot:use-bundled", takes<() => ActionReply>),
    cancel: request("boot:cancel", takes<() => ActionReply>),
    quitApp: request("boot:quit-app", takes<() => ActionReply>),
    completeAck: message("boot:complete-ack", takes<() => void>),
    onEvent: event("boot:event", takes<(event: BootEvent) => void>),
  },
}

/**
 * The profile request carries its token as a value, so the caller has to hold one first. Login
 * takes one object with both fields required, unlike the optional pair used when staff records are
 * edited.
 */
export const entryRawChannels = [
  request("offline:login", takes<(payload: { username: string; password: string }) => LocalSignInReply>),
  request("offline:get-profile", takes<(token: string) => LocalProfileReply>),
]
