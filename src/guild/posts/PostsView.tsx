import { useLayoutEffect, useRef } from "react";
import { useStore } from "zustand";
import type { GuildMessage, Id } from "../../core/records";
import { useChat } from "../../messages/chatContext";
import { sortPinnedItems } from "../../messages/feed/liveChanges";
import { placeKey } from "../../messages/outbox/destination";
import { UnseenLetters } from "../../messages/outbox/UnseenLetters";
import { PinnedPanel } from "../../messages/rows/PinnedPanel";
import { LoadingIndicator } from "../../ui/LoadingIndicator";
import { useGuildPage } from "../page/guildPageContext";
import { CommentsPane } from "./CommentsPane";
import { NewPostForm } from "./NewPostForm";
import { PostCard } from "./PostCard";
import { useOpenPost } from "./useOpenPost";
import "./posts.css";

/** A channel of posts, or the comments of one of them. */
export function PostsView() {
  const { gates, comments } = useGuildPage();
  const canPublish = useStore(gates, ({ canPublishPosts }) => canPublishPosts);
  const { kind, feed } = useChat();
  const channelId = useStore(feed, ({ placeId }) => placeId);
  const openPost = useOpenPost();
  const openId = openPost?.id;
  const lastOpenId = useRef<Id>(undefined);
  useLayoutEffect(() => {
    // Who comes back from the comments goes on at their post.
    if (openId === undefined) cardOf(lastOpenId.current)?.scrollIntoView();
    lastOpenId.current = openId;
  }, [openId]);

  function showPost(postId: Id): void {
    comments.getState().close();
    // The posts are drawn again first.
    requestAnimationFrame(() => {
      cardOf(postId)?.scrollIntoView({ behavior: "smooth" });
    });
  }

  return (
    <>
      <PinnedPanel onOpen={showPost} />
      {openPost ? (
        <CommentsPane key={openPost.id} post={openPost} />
      ) : (
        // Another channel begins at its top.
        <div key={channelId} className="guild-center-posts">
          {canPublish ? (
            <NewPostForm />
          ) : (
            // Whoever has lost the right still has what he wrote with it.
            <UnseenLetters to={placeKey(kind, channelId ?? 0)} />
          )}
          <PostList />
        </div>
      )}
    </>
  );
}

function cardOf(postId: Id | undefined): HTMLElement | null {
  return document.getElementById(`message-${postId}`);
}

function PostList() {
  const { feed } = useChat();
  const messages = useStore(feed, (state) => state.messages);
  const loading = useStore(feed, (state) => state.loading);
  const failed = useStore(feed, (state) => state.failed);
  // A page of history may hold comments too.
  const posts = messages.filter(({ replyTo }) => !replyTo);
  if (posts.length > 0) {
    // As in the panel of pins: those come first, and the others by their age.
    return sortPinnedItems(posts).map((post) => (
      <PostCard key={post.id} post={post as GuildMessage} />
    ));
  }
  if (loading) return <LoadingIndicator />;
  return (
    <p className="list-state" role={failed ? "alert" : undefined}>
      {failed ? "Не удалось загрузить посты. Пробуем ещё раз..." : "Постов пока нет."}
    </p>
  );
}
