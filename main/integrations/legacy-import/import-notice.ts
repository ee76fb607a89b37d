import { getTextSetting, removeSetting, setSetting } from "../../../platform/storage/settings-store.ts"

// What an import still has to say when the process that ran it is gone.

const NOTICE = "import_notice"

export const getImportNotice = (): string | undefined => getTextSetting(NOTICE)
export const setImportNotice = (text: string): void => setSetting(NOTICE, text)
export const removeImportNotice = (): void => removeSetting(NOTICE)
