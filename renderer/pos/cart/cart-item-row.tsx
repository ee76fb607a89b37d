/*
 * Draws one line of the cart and writes its changes straight into the POS store by line id. Which
 * line is focused and whose note is open come in as props, so the row keeps neither. A click
 * outside the controls hands the whole line to `onItemClick`. The note editor closes through blur:
 * Enter and Escape only move the focus to the search field, and the blur that follows calls
 * `onClose`.
 */
import { MessageSquareText, Trash2 } from "lucide-react"
import { type MouseEvent, memo, useEffect, useRef, useState } from "react"
import { formatCurrency } from "../../../common/formats/numbers.ts"
import { ProductPicture, pictureFrame } from "../../shell/catalogue/product-picture.tsx"
import { Cut } from "../../shell/kit/cut.tsx"
import { Input } from "../../shell/kit/fields/input.tsx"
import { QuantityStepper } from "../../shell/kit/fields/quantity-stepper.tsx"
import { IconButton, RemoveButton } from "../../shell/kit/icon-button.tsx"
import { joinClasses } from "../../shell/kit/join-classes.ts"
import { usePOSContext } from "../pos-context.tsx"
import { usePOSStore } from "../pos-store.ts"
import type { CartItem } from "./cart-item.ts"

interface RowProps {
  item: CartItem
  /** Null for a product without a photo; without it the row has no picture at all. */
  imageUrl?: string | null
  isFocused: boolean
  isEditingNote: boolean
  onItemClick(line: CartItem): void
  /** Opens the note editor of this line, or closes the one that is open. */
  onEditNote(lineId: string | null): void
}

export const CartItemRow = memo(
  ({ item, imageUrl, isFocused, isEditingNote, onItemClick, onEditNote }: RowProps) => {
    // `getState()` takes the actions without subscribing, so a change elsewhere in the store does
    // not draw this memoised row again.
    const { updateQuantity, removeFromCart } = usePOSStore.getState()
    const { focusSearchInput } = usePOSContext()
    const note = item.note?.trim()
    // Compares with undefined because null must still give a picture: a truthiness test would drop
    // the frame of a product without a photo.
    const picture = imageUrl !== undefined && { name: item.name, image_url: imageUrl }

    const row = useRef<HTMLLIElement>(null)
    useEffect(() => {
      // "nearest" scrolls no further than needed, and leaves a row that is already in view where
      // it is.
      if (isFocused) row.current?.scrollIntoView({ block: "nearest" })
    }, [isFocused])

    const handleClick = (event: MouseEvent) => {
      // Clicks on the controls bubble up to the line. Without this test, removing a line or
      // changing its quantity would also open it for editing.
      if (!(event.target as Element).closest("button, input, .stepper")) onItemClick(item)
    }

    return (
      // biome-ignore lint/a11y/useKeyWithClickEvents: the list holds the keys of its lines
      <li
        ref={row}
        className={joinClasses("cart-line", picture && "pictured", isFocused && "on")}
        onClick={handleClick}
      >
        {picture && (
          <span {...pictureFrame(picture)}>
            <ProductPicture product={picture} width={34} />
          </span>
        )}
        <Cut as="strong" text={item.name} />
        <b className="money">{formatCurrency(item.total)}</b>
        {isEditingNote ? (
          <NoteEditor item={item} onClose={() => onEditNote(null)} />
        ) : (
          note && (
            <div className="memo" title={note}>
              <MessageSquareText aria-hidden />
              <Cut text={note} />
            </div>
          )
        )}
        <div className="amount">
          <QuantityStepper
            value={item.quantity}
            zeroCountsAsOne
            isWeighed
            onChange={(quantity = 1) => updateQuantity(item.id, quantity)}
            onKeyDown={({ key }) => (key === "Enter" || key === "Escape") && focusSearchInput()}
          />
          <span className="money">{formatCurrency(item.price)} c/u</span>
        </div>
        <div className="tools">
          <IconButton
            size="icon"
            icon={MessageSquareText}
            label="Nota"
            className={note ? "marked" : undefined}
            onClick={() => (isEditingNote ? focusSearchInput() : onEditNote(item.id))}
          />
          <RemoveButton
            size="icon"
            icon={Trash2}
            label="Quitar"
            title="Quitar (Supr)"
            onClick={() => {
              removeFromCart(item.id)
              // The pressed button disappears with its line, so the focus needs a new place.
              focusSearchInput()
            }}
          />
        </div>
      </li>
    )
  },
)

/** The line has the note as it is typed, so that no way of leaving or of saving the sale loses it. */
function NoteEditor({ item, onClose }: { item: CartItem; onClose(): void }) {
  const { focusSearchInput } = usePOSContext()
  // The state keeps the note as it was on opening, while `item.note` follows each key; Escape
  // needs the old one.
  const [before] = useState(item.note ?? "")
  // Stores trimmed text, and null for blanks. The field has only a `defaultValue`, so the trimming
  // does not eat the space typed between two words.
  const write = (text: string) => usePOSStore.getState().updateItemNote(item.id, text.trim() || null)
  return (
    <Input
      autoFocus
      className="memo-field"
      aria-label={`Nota de ${item.name}`}
      placeholder="Nota (talla, color, diseño...)"
      defaultValue={before}
      onChange={({ target }) => write(target.value)}
      onBlur={onClose}
      onKeyDown={({ key }) => {
        // Puts the old note back before the focus moves, since the blur closes the editor.
        if (key === "Escape") write(before)
        if (key === "Escape" || key === "Enter") focusSearchInput()
      }}
    />
  )
}
