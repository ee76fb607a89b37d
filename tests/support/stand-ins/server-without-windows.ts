import { signIn } from "../../../main/access/sign-in/sign-in.ts"
import { holdEverything } from "../../../main/database/restore-flag.ts"
import { getCurrentUser } from "../../../main/identity/acting-user.ts"
import { setToken } from "../../../main/identity/stored-session.ts"
import { setSessionFromToken } from "../../../main/identity/tokens.ts"
import { parseBackupZip } from "../../../main/integrations/backup/archive-reader.ts"
import { executeRestore } from "../../../main/integrations/backup/restore.ts"
import { handleFromSqlite } from "../../../main/integrations/legacy-import/legacy-import.ts"
import { bootServer } from "../../../main/shell/modes/server-boot.ts"
import { fingerprintShop } from "../archives.ts"
import { PASSWORD, USERNAMES } from "../fixtures/shop-people.ts"

// A process of its own that starts as a server does, signs its owner in, prints what shop it found, and restores or
// imports a file. Without windows that takes a fraction of the real application's start.

const [task, file = ""] = process.argv.slice(2)

if ((await bootServer()) !== "ok") process.exit(1)
const { access_token } = await signIn({ username: USERNAMES.owner, password: PASSWORD })
setToken(access_token)
await setSessionFromToken(access_token)
console.log(`found ${JSON.stringify(await fingerprintShop())}`)

if (task === "import") console.log(await handleFromSqlite(file))
if (task === "restore") {
  const archive = await parseBackupZip(file)
  await holdEverything(() => executeRestore(archive, getCurrentUser()))
}
process.exit()
