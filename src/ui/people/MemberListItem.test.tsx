/*
 * Renders a member row and checks what it shows in place of missing or unknown values, and when it
 * gives a failed picture another try.
 */
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import type { UserStatus } from "../../core/records";
import { MemberListItem } from "./MemberListItem";

afterEach(cleanup);

test("what stands in for a missing picture, an unknown status and no effect", () => {
  // The cast lets in a status that the type excludes; glowRing comes without a variant, so neither
  // ring nor plate may appear.
  const { container, rerender } = render(
    <MemberListItem avatarFallback="  аня" status={"away" as UserStatus} glowRing>
      Аня
    </MemberListItem>,
  );
  const face = container.querySelector(".avatar")!;
  expect(face.textContent).toBe("А");
  expect(container.querySelector(".status-dot")!.className).toContain("is-offline");
  expect(container.querySelector(".member-item-ring, .member-item-plate")).toBeNull();

  // Blanks alone hold no first letter, so the fixed "U" shows.
  rerender(<MemberListItem avatarFallback=" ">Аня</MemberListItem>);
  expect(container.querySelector(".avatar")!.textContent).toBe("U");
});

test("a picture that failed is tried again once the address has changed", () => {
  const withPicture = (avatarUrl: string) => (
    <MemberListItem avatarUrl={avatarUrl}>Аня</MemberListItem>
  );
  const { rerender } = render(withPicture("https://a.test/1.png"));
  fireEvent.error(screen.getByRole("img"));
  expect(screen.queryByRole("img")).toBeNull();
  // The second address gives the avatar another key, so returning to the first mounts a new one
  // that knows nothing of the failure.
  rerender(withPicture("https://a.test/2.png"));
  rerender(withPicture("https://a.test/1.png"));
  expect(screen.getByRole("img").getAttribute("src")).toBe("https://a.test/1.png");
});
