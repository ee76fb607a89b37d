/*
 * Lets one page and one form serve both banks and wallets: the components look up their wording
 * and icon here by `AccountKind` instead of branching. Both entries must therefore keep the same
 * keys, as they are read through a variable. What belongs to banks alone is reached through
 * `isBank`, which narrows an account before `bankMeta` or a bank field is used.
 */
import { Landmark, Wallet } from "lucide-react"
import type { BankRecord, WalletRecord } from "../../../common/treasury/bank-accounts.ts"

/**
 * Shared fields such as `name` and `balance` can be read directly, a bank's own ones only after
 * `isBank`.
 */
export type Account = BankRecord | WalletRecord

/** All in which the page and the form of banks differ from those of wallets, but for a bank's own fields. */
export const ACCOUNT_KINDS = {
  bank: {
    icon: Landmark,
    label: "Cuenta bancaria",
    title: "Cuentas Bancarias",
    subtitle: "Administra las cuentas bancarias de tu negocio",
    list: "la lista de cuentas bancarias",
    selector: "Seleccionar cuenta bancaria",
    empty: {
      title: "No hay cuentas registradas",
      text: "Registra tu primera cuenta bancaria para gestionar tus finanzas y habilitar métodos de cobro",
      action: "Registrar primera cuenta",
    },
    nameLabel: "Entidad bancaria",
    create: {
      title: "Nueva cuenta bancaria",
      nameHint: "Ej: Bancolombia, Davivienda...",
      submit: "Registrar cuenta",
      failed: "Error al registrar la cuenta bancaria",
    },
    edit: {
      title: "Editar cuenta bancaria",
      nameHint: "Ej: Bancolombia, Davivienda...",
      submit: "Guardar cambios",
      failed: "Error al actualizar la cuenta bancaria",
    },
  },
  wallet: {
    icon: Wallet,
    label: "Billetera",
    title: "Billeteras",
    subtitle: "Administra las billeteras y cajas de tu negocio",
    list: "la lista de billeteras",
    selector: "Seleccionar billetera",
    empty: {
      title: "No hay billeteras registradas",
      text: "Registra tu primera billetera para gestionar el efectivo y cajas del negocio",
      action: "Registrar primera billetera",
    },
    nameLabel: "Nombre de la billetera",
    create: {
      title: "Nueva billetera",
      nameHint: "Ej: Caja Mayor, Ahorros...",
      submit: "Registrar billetera",
      failed: "Error al registrar la billetera",
    },
    edit: {
      title: "Editar billetera",
      nameHint: "Ej: Caja principal...",
      submit: "Guardar cambios",
      failed: "Error al actualizar la billetera",
    },
  },
}

/**
 * The keys must match the `account_type` enum of the form's schema, and their order is that of the
 * radio options. `bankMeta` looks up the stored type here, so a type without an entry would make
 * it throw.
 */
export const ACCOUNT_TYPES = {
  savings: { label: "Ahorro", hint: "Cuenta de ahorros" },
  checking: { label: "Corriente", hint: "Cuenta corriente" },
}

/**
 * Tests that the key is present, not that it has a value: a bank with an empty number is still a
 * bank, and a wallet record must not carry the key at all.
 */
export const isBank = (account: Account): account is BankRecord => "account_number" in account

/** "Ahorro · 0012345678" */
export const bankMeta = ({ account_type, account_number }: BankRecord) =>
  [ACCOUNT_TYPES[account_type].label, account_number].filter(Boolean).join(" · ")
