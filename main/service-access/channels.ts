import { BusinessError } from "../../common/business-error.ts"
import type { Events, Messages, Requests } from "../../bridge/contract.ts"
import type { Answer } from "../../bridge/window-script.ts"
import { decode, encode } from "../../bridge/wire.ts"
