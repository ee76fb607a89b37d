/*
 * Puts the chat page together from the store, the assistant's status, the profile and the uploads.
 * The status and credits decide whether the page is left, blocked or open for writing, and the
 * body shows the connection, the local notice, the empty start or the messages, in that order. A
 * picked suggestion goes to the composer as a seed, and what the composer sends goes to the store
 * with the files that are ready. The store's messages then come back as bubbles, while the list
 * follows the end.
 */
import { ArrowDown, Hourglass } from "lucide-react"
import { useCallback, useEffect, useRef, useState } from "react"
import { Navigate } from "react-router"
import { IconButton } from "../../../shell/kit/icon-button.tsx"
import { Spinner } from "../../../shell/kit/spinner.tsx"
import { useProfile } from "../../../shell/profile/profile.ts"
import { useAttachmentUploads } from "../attachments/upload-list.ts"
import { useFileDrop } from "../attachments/use-file-drop.ts"
import { shouldBlockAiRoute, useAiGreeting } from "../availability/ai-status.ts"
import { resolveDisplayModel } from "../availability/display-model.ts"
import { Composer, type Seed } from "../composer/composer.tsx"
import { MessageBubble } from "../messages/message-bubble.tsx"
import { CREDITS_EXHAUSTED_MESSAGE, describeRemaining, isOutOfCredits } from "../protocol/credits.ts"
import { canRetryReply, useAIChatStore } from "../store/chat-store.ts"
import { ChatHeader } from "./chat-header.tsx"
import { CloudOnlyNotice } from "./cloud-only-notice.tsx"
import { DropOverlay } from "./drop-overlay.tsx"
import { EmptyState } from "./empty-state.tsx"
import { buildLocalGreeting, DEFAULT_BUSINESS_NAME, firstNameOf, resolveAssistantName } from "./greeting.ts"
import { useAutoScroll } from "./use-auto-scroll.ts"
import { useStatusAndCredits } from "./use-status-and-credits.ts"

/** Where the owner asks about the business in plain words. */
export function TendalixAI() {
  const chat = useAIChatStore()
  const messages = chat.conversation?.messages ?? []
  const { isCloud, isLoading, status, credits } = useStatusAndCredits(chat.credits)
  // Until the store is hydrated, no messages doesn't mean an empty chat. Without this check the
  // greeting would be requested and shown for a conversation that is still to be read.
  const isEmpty = chat.hydrated && messages.length === 0
  const greeting = useAiGreeting(isCloud && Boolean(status?.enabled) && isEmpty)
  const userName = useProfile((profile) => profile.userProfile?.name)
  const businessName =
    useProfile((profile) => profile.companyProfile?.primary?.name.trim()) || DEFAULT_BUSINESS_NAME
  const assistantName = resolveAssistantName(status)

  // A status that is missing doesn't block: the chat stays usable when the status can't be read.
  // Only an explicit false does, or local mode.
  const isBlocked = !isCloud || status?.enabled === false
  // Left false when blocked, so the notice about credits doesn't appear over a chat that is closed
  // for another reason.
  const isOut = !isBlocked && isOutOfCredits(credits)
  // The token sets two picks of the same prompt apart, so picking it again fills the field again.
  const [seed, setSeed] = useState<Seed | null>(null)
  const attachments = useAttachmentUploads()
  const canAttach = !isBlocked && !isOut && !isLoading
  const { is_dragging, handlers } = useFileDrop(canAttach, attachments.add_files)

  const list = useAutoScroll(isCloud && !isLoading && messages.length > 0)
  const lastAssistantId = messages.findLast(({ role }) => role === "assistant")?.id

  const field = useRef<HTMLTextAreaElement>(null)
  const { hydrate, stopStreaming, retryLast } = chat
  // Leaving the page stops the answer in progress. Both functions must keep their identity between
  // drawings, or the cleanup would run and cut a growing answer short.
  useEffect(() => {
    hydrate()
    return stopStreaming
  }, [hydrate, stopStreaming])

  const send = (text: string) => {
    // The ready files have to be handed over before the reset empties the list.
    chat.sendMessage(text, attachments.ready)
    attachments.reset()
    // What was asked for must be seen, a preview that waits for a "sí" above all.
    list.follow()
  }
  const startAnew = () => {
    chat.startNewConversation()
    attachments.reset()
    setSeed(null)
    // The button that was pressed is disabled once there are no messages, so the focus would be
    // lost with it.
    field.current?.focus()
  }
  // Kept the same between drawings for the memoized bubbles. The focus moves to the field because
  // the retry button isn't drawn while an answer streams.
  const retry = useCallback(() => {
    retryLast()
    field.current?.focus()
  }, [retryLast])

  // Has to stay below the hooks, which React needs to be called in the same order at each drawing.
  // With replace, going back doesn't return to the blocked address.
  if (shouldBlockAiRoute(isCloud, isLoading, status?.enabled)) return <Navigate to="/dashboard" replace />
  return (
    <div className="assistant-page" {...handlers}>
      <ChatHeader
        assistantName={assistantName}
        businessName={businessName}
        isStreaming={chat.isStreaming}
        model={resolveDisplayModel(status)}
        canReset={messages.length > 0}
        onNewConversation={startAnew}
      />
      <div ref={list.containerRef} className="chat-body">
        {isLoading ? (
          <p className="connecting" role="status">
            <Spinner />
            Conectando con {assistantName}…
          </p>
        ) : !isCloud ? (
          <CloudOnlyNotice />
        ) : isEmpty ? (
          <EmptyState
            userName={firstNameOf(userName)}
            businessName={businessName}
            assistantName={assistantName}
            greeting={greeting.data ?? buildLocalGreeting(businessName, assistantName)}
            isLoadingGreeting={greeting.isLoading}
            tools={status?.tools ?? []}
            onPick={(prompt) => setSeed({ value: prompt, token: Date.now() })}
          />
        ) : (
          <div className="messages">
            {messages.map((message) => (
              <MessageBubble
                key={message.id}
                message={message}
                canRetry={canRetryReply(message, chat.isStreaming, lastAssistantId)}
                onRetry={retry}
              />
            ))}
          </div>
        )}
      </div>
      <div className="chat-foot">
        {!list.isPinned && messages.length > 0 && (
          <IconButton
            variant="outline"
            size="icon"
            icon={ArrowDown}
            label="Ir al final"
            className="to-end"
            onClick={() => list.scrollToBottom()}
          />
        )}
        {isOut && (
          <p className="notice due" role="status">
            <Hourglass aria-hidden />
            {CREDITS_EXHAUSTED_MESSAGE}
          </p>
        )}
        <Composer
          field={field}
          assistantName={assistantName}
          isStreaming={chat.isStreaming}
          disabled={isBlocked || isOut}
          disabledText={isOut ? "Sin consultas disponibles por hoy" : undefined}
          hint={describeRemaining(credits)}
          seed={seed}
          attachments={attachments}
          onSend={send}
          onStop={stopStreaming}
        />
      </div>
      {is_dragging && canAttach && <DropOverlay assistantName={assistantName} />}
    </div>
  )
}
